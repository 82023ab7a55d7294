/*
 * Checks which outcome sharing a file in a browser gives, by replacing `navigator` with objects
 * that share, refuse or lack the feature.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { downloadFile } from './download'
import { shareFile } from './shareFile'

vi.mock('./download')
afterEach(() => {
  vi.unstubAllGlobals()
  vi.clearAllMocks()
})

/**
 * The error's name decides the outcome: AbortError means cancelled, while NotAllowedError falls
 * through to the download.
 */
const refuse = (name: string) => () => Promise.reject(Object.assign(new Error('Refused'), { name }))

it.each<[string, object]>([
  ['shared', { canShare: () => true, share: () => Promise.resolve() }],
  ['cancelled', { canShare: () => true, share: refuse('AbortError') }],
  ['downloaded', { canShare: () => true, share: refuse('NotAllowedError') }],
  ['downloaded', { canShare: () => false }],
  ['downloaded', {}],
])('a file is %s (case %#)', async (outcome, browser) => {
  vi.stubGlobal('navigator', browser)
  expect(await shareFile(new File(['x'], 'pass.png'))).toEqual({ outcome })
  expect(downloadFile).toHaveBeenCalledTimes(outcome === 'downloaded' ? 1 : 0)
})
