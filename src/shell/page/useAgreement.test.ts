/*
 * Checks the last step before a write: the record is read again, differences are put to the
 * person, and the result is either the record to send or a rejection with `NotSent`. The mocks sit
 * at the device's dialogs, below the shell's own, so the questions are compared as the full text a
 * person would read. `isInFront` stands for the page's position and is reset before each test,
 * together with the answer "yes".
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { ref } from 'vue'
import { deviceAlert, deviceConfirm } from '@/device/dialogs/dialogs'
import { NotSent } from '../dialogs/outcomes'
import { useAgreement } from './useAgreement'
import { usePageEvents } from './usePageEvents'

vi.mock('@/device/dialogs/dialogs')
vi.mock('./usePageEvents')

/**
 * Handed to `useAgreement` through the mocked `usePageEvents`, so a test can cover the page by
 * setting it to false.
 */
const isInFront = ref(true)
const yes = 1
const no = 2

beforeEach(() => {
  isInFront.value = true
  vi.mocked(usePageEvents).mockReturnValue({ isInFront } as unknown as ReturnType<typeof usePageEvents>)
  vi.mocked(deviceConfirm).mockReset().mockResolvedValue(yes)
})

const questions = () => vi.mocked(deviceConfirm).mock.calls.map(([{ message }]) => message)

interface Visit {
  time: string
  note: string
}
const facts = ({ time, note }: Visit) => [
  { label: '時間', value: time },
  { label: '備註', value: note },
]
const opened = { time: '14:00', note: '' }

/** The host has these records, one after the other. */
const agreementOn = (...states: Partial<Visit>[]) =>
  useAgreement<Visit>({
    // States are used up until one is left, which then answers every further reading. This lets
    // the final check, after an accepted change, find nothing new.
    read: () => Promise.resolve({ ...opened, ...(states.length > 1 ? states.shift() : states[0]) }),
    facts,
  })

it('resolves to the present record, after a question with both values for each change', async () => {
  expect(await agreementOn({}).stillAgreed(opened)).toEqual(opened)
  expect(questions()).toEqual([])
  const now = { time: '16:00', note: '' }
  // 14:00 has become 15:00, and after that is accepted the next reading gives 16:00, so a second
  // question compares with 15:00. The third reading is unchanged and ends the loop.
  expect(await agreementOn({ time: '15:00' }, now).stillAgreed(opened)).toEqual(now)
  expect(questions()).toEqual([
    '時間\n原本 14:00\n現在 15:00\n\n仍要繼續嗎？',
    '時間\n原本 15:00\n現在 16:00\n\n仍要繼續嗎？',
  ])
})

// The last column is the number of questions per function. A covered page ends the action before
// any comparison, even when nothing has changed.
it.each([
  ['the change is declined', no, { time: '15:00' }, true, 1],
  ['another page covers this one', yes, { time: '15:00' }, false, 0],
  ['another page covers this one, and nothing has changed', yes, {}, false, 0],
])('ends the action when %s', async (_, answer, change, isFront, asked) => {
  vi.mocked(deviceConfirm).mockResolvedValue(answer)
  isInFront.value = isFront
  const { stillAgreed, withChanges } = agreementOn(change)
  await expect(stillAgreed(opened)).rejects.toBeInstanceOf(NotSent)
  await expect(withChanges(opened, { ...opened, time: '14:30' })).rejects.toBeInstanceOf(NotSent)
  // Doubled because both `stillAgreed` and `withChanges` have run.
  expect(questions()).toHaveLength(2 * asked)
})

// A string in place of a record is the sentence to show, and the action ends after it.
it('says why the action ends when nothing is left to agree to', async () => {
  const { stillAgreed } = useAgreement<Visit>({ read: () => Promise.resolve('已經取消'), facts })
  await expect(stillAgreed(opened)).rejects.toBeInstanceOf(NotSent)
  expect(vi.mocked(deviceAlert).mock.lastCall?.[0].message).toBe('已經取消')
})

// Columns: the host's changes, the editor's changes, what is sent and what is asked. Only a clash
// with different values asks. In the last row the host's 15:00 is kept without a word, while the
// note changes from 嬰兒車 to 水果 after the question.
it.each([
  ['another field', { time: '15:00' }, { note: '水果' }, { time: '15:00', note: '水果' }, []],
  ['the same field alike', { note: '水果' }, { note: '水果' }, { time: '14:00', note: '水果' }, []],
  [
    'the same field',
    { time: '15:00', note: '嬰兒車' },
    { note: '水果' },
    { time: '15:00', note: '水果' },
    ['備註\n現在 嬰兒車\n您的修改 水果\n\n要換成您的修改嗎？'],
  ],
])('sends what the editor has changed, when somebody else has changed %s', async (_, theirs, mine, sent, asked) => {
  expect(await agreementOn(theirs).withChanges(opened, { ...opened, ...mine })).toEqual(sent)
  expect(questions()).toEqual(asked)
})

// Values under one label are compared as a sorted list, so another order is no change. A label
// that is missing on one side shows as "-", as 運費 does here.
it('notices each of several facts with one label, and those that have come or gone', async () => {
  const items = (...values: string[]) => values.map((value) => ({ label: '品項', value }))
  const { stillAgreed } = useAgreement({
    read: () => Promise.resolve([...items('枕頭', '毛巾'), { label: '運費', value: '$60' }]),
    facts: (shown) => shown,
  })
  await stillAgreed([{ label: '運費', value: '$60' }, ...items('毛巾', '枕頭')])
  expect(questions()).toEqual([])
  await stillAgreed(items('枕頭', '浴巾'))
  expect(questions()[0]).toContain('品項\n原本 枕頭、浴巾\n現在 枕頭、毛巾\n\n運費\n原本 -\n現在 $60')
})
