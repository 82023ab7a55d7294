/*
 * Runs `shareOrCopy` once per outcome of the share sheet, with the sheet, the clipboard and the
 * dialogs automocked. `copyWithToast` stays real, so the counts of toasts and alerts check both
 * functions together.
 */
import { expect, it, vi } from 'vitest'
import { copyText } from '@/device/clipboard'
import { shareContent } from '@/device/sharing/share'
import { $errorAlert, $showToast } from './dialogs'
import { shareOrCopy } from './shareOrCopy'

vi.mock('@/device/clipboard')
vi.mock('@/device/sharing/share')
vi.mock('./dialogs')

it.each([
  ['shared', true, 'says nothing'],
  ['cancelled', true, 'says nothing'],
  ['unavailable', true, 'copies and says so'],
  ['unavailable', false, 'reports the failure'],
] as const)('after a share sheet that was %s (clipboard: %s) it %s', async (outcome, canCopy, expected) => {
  vi.clearAllMocks()
  vi.mocked(shareContent).mockResolvedValue({ outcome })
  vi.mocked(copyText).mockResolvedValue(canCopy)
  await shareOrCopy({ text: '好吃', url: 'https://dovrin.example' })
  // 'shared' and 'cancelled' must leave the clipboard alone even though it would accept the copy.
  // Only 'unavailable' copies, with text and address joined by a line break.
  expect(vi.mocked(copyText).mock.calls).toEqual(outcome === 'unavailable' ? [['好吃\nhttps://dovrin.example']] : [])
  expect($showToast).toHaveBeenCalledTimes(expected === 'copies and says so' ? 1 : 0)
  expect($errorAlert).toHaveBeenCalledTimes(expected === 'reports the failure' ? 1 : 0)
})
