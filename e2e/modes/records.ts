import { appendFileSync, mkdirSync } from 'node:fs'
import type { TestInfo } from '@playwright/test'
import { findRoute, Refusal, refusalBody } from '../../sandbox/endpoint.ts'
import { findHost } from '../../sandbox/hosts/hosts.ts'

/** Set by `scripts/journeyMode.mjs`, which reads the records in this folder. */
export const { JOURNEY_MODE: mode = '' } = process.env
const folder = `.cache/${mode}`

export const folderOf = (endpoint: string) => `${folder}/${encodeURIComponent(endpoint)}`

/** Whether no other journey of this run has had its turn with this endpoint yet. */
export function claim(endpoint: string) {
  try {
    mkdirSync(folderOf(endpoint))
    return true
  } catch {
    return false
  }
}

/** Pass null if all is well. Numbers, which change from run to run, are left out. */
export function addRecord({ titlePath }: Pick<TestInfo, 'titlePath'>, endpoint: string, texts: string[] | null) {
  const messages = texts && [...new Set(texts.map((text) => text.replace(/\d([\d,.:/-]*\d)?/g, '#')))]
  const record = { journey: titlePath.join(' › '), endpoint, messages }
  appendFileSync(`${folder}/records.jsonl`, JSON.stringify(record) + '\n')
}

function readAddress(url: string) {
  const [, name = '', path = ''] = /\/hosts\/([^/]+)([^?]*)/.exec(url) ?? []
  return { name, path, host: findHost(name) }
}

/** The body of a response with which this host reports a failure of its own. */
export const serverErrorOf = (url: string) => refusalBody(new Refusal(500000, '系統忙碌中'), readAddress(url).host)

/** Such as "POST core /Orders/{id}". Undefined for what the app itself doesn't call. */
export function endpointOf(method: string, url: string) {
  const { name, path, host } = readAddress(url)
  if (host?.isSite) return undefined
  try {
    return `${method} ${name} ${findRoute(host, method, path).route.path}`
  } catch {
    return undefined
  }
}

/** Some hosts answer without an envelope, and some refuse with an empty list. */
export const isRefusal = (body: string) =>
  /^\{"Status":(?!1\b|"success")|^\{"Status":1,"Data":\[\]|^\{"status":"fail"/.test(body)
