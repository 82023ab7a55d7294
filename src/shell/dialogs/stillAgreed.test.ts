/*
 * Feeds `stillAgreed` a queue of host answers and checks both its result and the questions the
 * person would read. Only the device's confirm dialog is mocked, so the expected messages run
 * through the real comparison, translation and `$confirm`. A button value of 1 goes on, 2
 * declines.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { deviceConfirm } from '@/device/dialogs/dialogs'
import { stillAgreed } from './stillAgreed'

vi.mock('@/device/dialogs/dialogs')

beforeEach(() => vi.mocked(deviceConfirm).mockReset().mockResolvedValue(1))

const at = (price: string) => [
  { label: '時間', value: '14:00' },
  { label: '總額', value: price },
]
const questions = () => vi.mocked(deviceConfirm).mock.calls.map(([{ message }]) => message)

it('asks again, with both values, as long as the host has something else than what was shown', async () => {
  // $100 against $200 asks, then $200 against $300 asks, as each confirmed answer becomes the new
  // base. The second $300 equals the first, so the third read ends the loop without a question.
  const answers = [at('$200'), at('$300'), at('$300')]
  expect(await stillAgreed(at('$100'), () => Promise.resolve(answers.shift() ?? null))).toBe(true)
  expect(questions()).toEqual([
    '總額\n原本 $100\n現在 $200\n\n仍要繼續嗎？',
    '總額\n原本 $200\n現在 $300\n\n仍要繼續嗎？',
  ])
})

it.each([
  ['nothing has changed', at('$100'), 1, true, 0],
  ['the person declines', at('$200'), 2, false, 1],
  ['nothing is left to agree to', null, 1, false, 0],
])('goes on, or stops: %s', async (_, now, button, goesOn, asked) => {
  vi.mocked(deviceConfirm).mockResolvedValue(button)
  expect(await stillAgreed(at('$100'), () => Promise.resolve(now))).toBe(goesOn)
  expect(questions()).toHaveLength(asked)
})

it('notices each of several facts with one label, and those that have come or gone', async () => {
  const items = (...values: string[]) => values.map((value) => ({ label: '品項', value }))
  // The null ends the recursion once the first question is confirmed. Values under one label are
  // compared as a joined list, and a label missing on one side shows as "-".
  const answers = [[...items('枕頭', '毛巾'), { label: '運費', value: '$60' }], null]
  await stillAgreed(items('枕頭', '浴巾'), () => Promise.resolve(answers.shift() ?? null))
  expect(questions()[0]).toContain('品項\n原本 枕頭、浴巾\n現在 枕頭、毛巾\n\n運費\n原本 -\n現在 $60')
})
