/*
 * Checks the rules of voting without a page or a server: when a ballot is complete, how the
 * contact form is built and validated, and how shares, attachments and HTML are converted. Ballots
 * are made from small question records and filled through `choose`, as taps would do it.
 */
import { assert, expect, it } from 'vitest'
import { answersOf, choose, emptyBallot, findGap } from './ballot/answers'
import { contactOf, contactRows, rowError } from './ballot/contactForm'
import { attachmentsOf, plainText, shareOf } from './voteRecords'

/**
 * Fails at once if the item is missing, and narrows the type so that the tests need no null
 * checks.
 */
function at<T>(list: T[], index: number) {
  const item = list[index]
  assert(item)
  return item
}

/**
 * Each note makes one option, with ids from 1: the option at index 2 has CandidateID 3.
 */
const question = (QuestionID: number, Type: number, notes: string[]) => ({
  QuestionID,
  Type,
  Topic: '',
  Description: '',
  CandidateList: notes.map((Note, index) => ({ CandidateID: index + 1, Content: '', File: '', Note })),
})

it('a ballot is complete once every question has a choice and every chosen option its note', () => {
  const ballot = emptyBallot([question(7, 0, ['', '']), question(8, 1, ['', '', '原因'])])
  const option = (question: number, index: number) => at(at(ballot, question).CandidateList, index)
  const tap = (question: number, ...options: number[]) => {
    for (const index of options) choose(at(ballot, question), option(question, index))
  }
  expect(findGap(ballot)?.number).toBe(1)
  // In question 7 the second tap moves the choice to the other option, and the third leaves it
  // chosen.
  tap(0, 0, 1, 1)
  // In question 8 a second tap takes the choice back, so the gap is the question itself.
  tap(1, 1, 1)
  expect(findGap(ballot)).toEqual({ number: 2, place: ballot[1] })
  // Two options may be chosen here. The one at index 2 asks for a note, so now that option is the
  // gap.
  tap(1, 2, 0)
  expect(findGap(ballot)).toEqual({ number: 2, place: option(1, 2) })
  // A single space is enough as a note, and it is sent unchanged.
  option(1, 2).NoteContent = ' '
  expect(findGap(ballot)).toBeUndefined()
  expect(answersOf(ballot)).toEqual([
    { QuestionID: 7, CandidateList: [{ CandidateID: 2, Note: '' }] },
    {
      QuestionID: 8,
      CandidateList: [
        { CandidateID: 1, Note: '' },
        { CandidateID: 3, Note: ' ' },
      ],
    },
  ])
})

it('the contact form follows View, is prefilled, and skips entries that it does not know', () => {
  const view = JSON.stringify(['Phone', 'Fax', JSON.stringify([{ Other: '車位' }, null, { Other: '人數' }]), 'Name'])
  const rows = contactRows(view, { Name: '林怡君', PhoneAccount: '0912345678', Email: 'a@example.com' })
  expect(rows.map(({ label }) => label)).toEqual(['聯絡電話', '車位', '人數', '姓名'])
  at(rows, 1).text = 'B2-17'
  at(rows, 2).text = '3'
  // The profile has an email address, but View doesn't ask for it, so it stays out of the contact.
  expect(contactOf(rows)).toEqual({ Name: '林怡君', Phone: '0912345678', Email: '', Expansion: '["B2-17","3"]' })
  expect(contactOf(contactRows(null))).toEqual({ Name: '', Phone: '', Email: '', Expansion: '[]' })
})

it.each([
  ['Phone', '0912345678', ''],
  ['Phone', '022255008', ''],
  ['Phone', '091234567', '電話格式錯誤'],
  ['Phone', '02225500', '電話格式錯誤'],
  ['Phone', '9123456789', '電話格式錯誤'],
  ['Phone', '', '聯絡電話尚未填寫'],
  ['Email', '', '電子郵件尚未填寫'],
  ['Email', 'a@', '電子郵件格式有誤'],
  ['Name', ' ', ''],
  ['other', '', '車位尚未填寫'],
] as const)('checks %s "%s"', (kind, text, error) => {
  // The label matters only for 'other', whose message starts with it; the other kinds have fixed
  // messages.
  expect(rowError({ kind, text, label: '車位' })).toBe(error)
})

it('rounds shares to two decimals, and gives 0 without votes', () => {
  // For 2 of 3 votes, 6666.67 is rounded to 6667 and divided by 100, which gives 66.67.
  expect([shareOf(1, 3), shareOf(2, 3), shareOf(1, 8), shareOf(0, 0)]).toEqual([33.33, 66.67, 12.5, 0])
})

it('sorts attachments, and survives a broken list', () => {
  // The video belongs to neither group and is left out. The query in the first name stays in the
  // address, but the extension is taken from before the question mark.
  const File = JSON.stringify([
    { type: 'file', name: 'a.pdf?v=1.2' },
    { type: 'image', name: 'b.jpg' },
    { type: 'video', name: 'c.mp4' },
    { type: 'file', name: 'd.docx' },
  ])
  expect(attachmentsOf({ File, URL: 'https://x/' })).toEqual({
    photos: ['https://x/b.jpg'],
    files: [
      { address: 'https://x/a.pdf?v=1.2', name: '附檔.pdf' },
      { address: 'https://x/d.docx', name: '附檔.docx' },
    ],
  })
  expect(attachmentsOf({ File: '[{', URL: '' })).toEqual({ photos: [], files: [] })
})

it('reduces HTML to its text and line breaks', () => {
  // The inline element adds no break, the style's content disappears, and the entity is decoded.
  expect(plainText('<p>一<b>二</b></p>三<br>四 &amp; 五<style>p{}</style>')).toBe('一二\n三\n四 & 五')
})
