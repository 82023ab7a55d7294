import { appendFileSync, readFileSync } from 'node:fs'
import type { TestInfo } from '@playwright/test'
import { findRoute } from '../../sandbox/endpoint.ts'
import { findHost } from '../../sandbox/hosts/hosts.ts'

/** Set by `scripts/journeyMode.mjs`, which empties this folder and reads the records afterwards. */
export const { JOURNEY_MODE: mode = '' } = process.env
export const folder = `.cache/${mode}`
const file = `${folder}/records.jsonl`

interface Found {
  /** Such as "POST core /Orders/{id}". */
  endpoint: string
  messages: string[]
}

const labelOf = ({ titlePath }: TestInfo, round: number) => ({ journey: titlePath.join(' › '), round })

export const addRecord = (info: TestInfo, { endpoint, messages }: Found) =>
  appendFileSync(file, JSON.stringify({ ...labelOf(info, info.repeatEachIndex), endpoint, messages }) + '\n')

/** Whether this journey has a record from the round before. */
export const hasEarlierRecord = (info: TestInfo) =>
  readFileSync(file, 'utf8').includes(JSON.stringify(labelOf(info, info.repeatEachIndex - 1)).slice(0, -1))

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
