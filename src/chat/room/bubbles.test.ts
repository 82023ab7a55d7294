/*
 * Checks the way from a chat message to the rows on screen: turning records into bubbles, merging
 * them, grouping them into runs and hours, finding addresses and limiting the length. The cases
 * build their records with `message`, which describes a text from another user unless a field is
 * overridden, and `bubbleOf` converts them as seen by user 7.
 */
import { expect, it } from 'vitest'
import type { ChatMessageRecord } from '@/backend/endpoints/chatRooms'
import { isTooLong, mergeBubbles, splitAtLinks, toBubble, toHours, toRows } from './bubbles'

/**
 * The client id is derived from the id, so message 1 has "1000" and, if it is an own one, the key
 * "own-1000".
 */
const message = (Id: number, given: Partial<ChatMessageRecord> = {}): ChatMessageRecord => ({
  Id,
  MessageId: `${Id}000`,
  Type: 'text',
  Content: `第 ${Id} 則`,
  Extras: null,
  Sender: { UserId: 'vendor', Name: '晨光', AvatarUrl: null },
  UpdateAt: '2026-01-14T14:02:00+08:00',
  ...given,
})
const own = { Sender: { UserId: 7, Name: '怡君', AvatarUrl: null } }
/**
 * The own id is a string here while `own` holds the number 7, so a strict comparison without
 * conversion would take own messages for received ones.
 */
const bubbleOf = (...[id, given]: Parameters<typeof message>) => toBubble(message(id, given), '7')

it.each([
  ['a text of another user', {}, { type: 'received', text: '第 1 則', name: '晨光' }],
  ['an own text, whose user id is a number', own, { type: 'sent', text: '第 1 則', key: 'own-1000' }],
  ['a picture', { Type: 'image', Extras: '{"Url":"/a.jpg"}' }, { image: '/a.jpg', text: '' }],
  ['a link', { Type: 'link', Extras: '{"Link":"https://a.tw"}' }, { link: 'https://a.tw', text: '第 1 則' }],
  [
    'a document',
    { Type: 'file', Content: null, Extras: '{"Url":"https://a.tw/%E5%A0%B1%E5%83%B9.pdf?v=1"}' },
    { image: undefined, link: 'https://a.tw/%E5%A0%B1%E5%83%B9.pdf?v=1', text: '報價.pdf' },
  ],
  [
    'a picture whose address names a document',
    { Type: 'image', Extras: '{"Url":"/a.jpg?of=b.pdf"}' },
    { image: '/a.jpg?of=b.pdf', link: undefined },
  ],
  ['a message of an unknown kind', { Type: 'sticker', Content: null }, { isUnknown: true }],
  ['words of an unknown kind', { Type: 'quote' }, { isUnknown: false, text: '第 1 則' }],
  ['a line break written as HTML', { Content: 'a<br><b>b</b>' }, { text: 'a\n<b>b</b>' }],
  ['an own text without a client id', { ...own, MessageId: '0' }, { type: 'sent', key: '1' }],
  ['a text without a sender', { Sender: null }, { type: 'received', name: '' }],
  ['no content', { Content: null }, { text: '' }],
  ['the end of a consultation', { Extras: '{"ProcessId":3}' }, { endsVendorConsultation: true }],
])('shows %s', (_, given, bubble) => {
  // Compares just the listed fields; one listed as undefined must be undefined in the bubble too.
  expect(bubbleOf(1, given)).toMatchObject(bubble)
})

it('gives pictures and links no name, so that they stand apart from texts', () => {
  expect(bubbleOf(1, { Type: 'image', Extras: '{"Url":"/a.jpg"}' })).not.toHaveProperty('name')
})

it('keeps each message once, in the order of the ids', () => {
  const held = [bubbleOf(3), bubbleOf(5, own)]
  // Message 5 is held already and 4 comes twice in the same batch, so both ways of repeating are
  // covered.
  const merged = mergeBubbles(held, [bubbleOf(4), bubbleOf(5, own), bubbleOf(2), bubbleOf(4)])
  expect(merged.map(({ id }) => id)).toEqual([2, 3, 4, 5])
  // With nothing new, the very same array comes back, not an equal copy.
  expect(mergeBubbles(held, [bubbleOf(3)])).toBe(held)
})

it('groups bubbles into runs, marks days, and shows one time for each minute', () => {
  const later = '2026-01-14T14:03:00+08:00'
  const nextDay = '2026-01-15T09:00:00+08:00'
  const rows = toRows(
    [
      bubbleOf(1),
      bubbleOf(2),
      bubbleOf(3, { UpdateAt: later }),
      bubbleOf(4, { ...own, UpdateAt: later }),
      bubbleOf(5, { ...own, UpdateAt: later }),
      bubbleOf(6, { ...own, UpdateAt: nextDay }),
    ],
    4,
  )
  const marks = rows.map(({ day, isFirst, isLast, hasTime, isRead }) =>
    [day && 'day', isFirst && 'first', isLast && 'last', hasTime && 'time', isRead && 'read'].filter(Boolean).join(' '),
  )
  // Bubble 1 shows no time because 2 follows in the same minute. Bubbles 4 and 5 share a minute as
  // well, but reading has got as far as 4, so each shows its own. The next day ends the run after
  // 5.
  expect(marks).toEqual(['day first', 'time', 'last time', 'first time read', 'last time', 'day first last time'])
})

it('splits the rows by the hour, in their order, also if a clock is wrong', () => {
  const at = (id: number, time: string) => bubbleOf(id, { UpdateAt: `2026-01-14T${time}:00+08:00` })
  const rows = toRows([at(1, '13:50'), at(2, '14:01'), at(3, '13:59'), at(4, '14:30'), at(5, '16:00')], 0)
  // 13:59 comes after 14:01 and stays in the hour of 14, since a row never opens an earlier hour
  // than the current one.
  expect(toHours(rows).map(({ rows }) => rows.map(({ bubble }) => bubble.id))).toEqual([[1], [2, 3, 4], [5]])
})

// Addresses stand at the odd positions, which is why a text that starts with one yields an empty
// first piece.
it.each([
  ['看 https://a.tw/b?c=1 這裡', ['看 ', 'https://a.tw/b?c=1', ' 這裡']],
  ['http://a.tw\nb', ['', 'http://a.tw', '\nb']],
  ['ftp://a.tw', ['ftp://a.tw']],
])('finds the addresses in %j', (text, pieces) => {
  expect(splitAtLinks(text)).toEqual(pieces)
})

it.each([
  [7999, 0, false],
  [8000, 0, true],
  [999, 1750, false],
  [1000, 1750, true],
])('%i letters with %i line breaks are too long: %s', (letters, breaks, expected) => {
  // 1750 breaks count as 7000, so 999 letters make 7999 and 1000 reach the limit of 8000. The
  // breaks count although they lead the text; the two spaces at its end don't.
  expect(isTooLong(`${'\n'.repeat(breaks)}${'a'.repeat(letters)}  `)).toBe(expected)
})
