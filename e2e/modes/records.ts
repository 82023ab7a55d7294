import { appendFileSync } from 'node:fs'
import type { TestInfo } from '@playwright/test'
import { findRoute } from '../../sandbox/endpoint.ts'
import { findHost } from '../../sandbox/hosts/hosts.ts'

/** Set by `scripts/journeyMode.mjs`, which reads the records in this folder. */
export const { JOURNEY_MODE: mode = '' } = process.env
export const folder = `.cache/${mode}`

/** `endpoint` is such as "POST core /Orders/{id}". */
export function addRecord({ titlePath }: TestInfo, endpoint: string, messages: string[]) {
  const record = { journey: titlePath.join(' › '), endpoint, messages }
  appendFileSync(`${folder}/records.jsonl`, JSON.stringify(record) + '\n')
}

/** Undefined for what the app itself doesn't call. */
export function endpointOf(method: string, url: string) {
  const [, name = '', path = ''] = /\/hosts\/([^/]+)([^?]*)/.exec(url) ?? []
  const host = findHost(name)
  if (host?.isSite) return undefined
  try {
    return `${method} ${name} ${findRoute(host, method, path).route.path}`
  } catch {
    return undefined
  }
}

/** Without numbers, which change from run to run. */
export const normalise = (text: string) => text.replace(/\d([\d,.:/-]*\d)?/g, '#')
