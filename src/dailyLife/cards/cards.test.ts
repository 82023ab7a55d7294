/*
 * Tests the card rules, the names and recent cards kept on the phone, and the sending of several
 * requests. The rules are plain functions and need no set-up. Recent cards go through
 * `localStorage`, and names run as real SQL against a database held in memory.
 */
import { expect, it, vi } from 'vitest'
import type { MemberCard } from '@/backend/cache/memberCards'
import { readStore } from '@/backend/cache/sqlite'
import type { CardTemplate } from '@/backend/endpoints/cards'
import { refusalWith, responseWith } from '@/backend/fakeBackEnd'
import { ApiFailure } from '@/backend/http'
import { cleanCode, entriesOf, isValidCode, searchTemplates } from './cardRules'
import { getRecentUseCards, recordUse, writeDisplayName } from './localCards'
import { sendEach } from './popups/sendEach'

vi.mock('@/device/storage/sqlite', async () => {
  const { loadEngine } = await import('@/device/storage/sqliteEngine')
  const run = await loadEngine()
  // The database file between calls. It is replaced only by batches that declare changes, so a
  // write without that flag would be lost to the next read.
  let kept: Uint8Array | undefined
  return {
    runSql({ batch, changes }: { batch: Parameters<typeof run>[0]; changes: boolean }) {
      const { rows, file } = run(batch, kept)
      if (changes) kept = file
      return Promise.resolve(rows)
    },
  }
})

const card = (card_id: number, member_code: string, change: Partial<MemberCard> = {}) =>
  ({
    card_id,
    member_code,
    personal: 1,
    card_name: '好日',
    customize_name: '怡君',
    displayName: '',
    ...change,
  }) as MemberCard

it("makes one entry per number: the preferred one first, then the member's own", () => {
  // B is there as a shared copy and as a personal card, which makes one entry with two copies, led
  // by the personal one. The card of template 2 belongs to another tile and drops out.
  const cards = [card(1, 'A', { personal: 0 }), card(1, 'B', { personal: 0 }), card(2, 'X'), card(1, 'B'), card(1, 'C')]
  const summary = (preferred?: string) =>
    entriesOf(cards, card(1, ''), preferred).map(
      (entry) => `${entry.member_code}${entry.personal}×${entry.cardList.length}`,
    )
  expect(summary('gone')).toEqual(['B1×2', 'C1×1', 'A0×1'])
  // The preferred number moves to the front although it is only a shared copy.
  expect(summary('A')).toEqual(['A0×1', 'B1×2', 'C1×1'])
  // For the custom card 999 each number is a tile of its own, so A doesn't appear.
  expect(entriesOf([card(999, 'A'), card(999, 'B')], card(999, 'B'))).toMatchObject([
    { member_code: 'B', displayName: '怡君的好日卡' },
  ])
})

it('accepts the characters of CODE39 in either case, and nothing else', () => {
  const codes = ['ab-1 .$/+%', 'A#1', 'https://a.tw', 'Ａ1', 'A\n1', 'A,1']
  expect(codes.filter(isValidCode)).toEqual(['ab-1 .$/+%'])
})

it('takes the spaces out of a number that is typed as it is printed', () => {
  // The second code has letters, so its inner space stays and only the ends are trimmed.
  expect(['2900 1122 3344 ', ' A%41/B 2 '].map(cleanCode)).toEqual(['290011223344', 'A%41/B 2'])
})

it('searches stores in any case, and falls back to the custom card', () => {
  const templates = [
    { card_id: 5, card_name: 'Daily' },
    { card_id: 999, card_name: '其他' },
  ] as CardTemplate[]
  const found = (text: string) => searchTemplates(templates, text).map(({ card_id }) => card_id)
  expect(['', 'aIL', '沒有'].map(found)).toEqual([[5, 999], [5], [999]])
})

it('remembers four tiles, and forgets the ones that are gone', () => {
  // Storage may hold an id as text and an entry that is no record: "3" is read as 3, and null is
  // skipped.
  localStorage.setItem('recentUseCards', '[{"card_id":"3","member_code":""},null]')
  const used = [card(1, 'A'), card(999, 'A'), card(1, 'B'), card(999, 'B')]
  // 1 B replaces 1 A because both are one tile, which leaves exactly four. The tile comes back as
  // 1 A, the first card that matches it.
  used.forEach(recordUse)
  expect(getRecentUseCards([...used, card(3, 'C')])).toEqual([
    card(999, 'B'),
    card(1, 'A'),
    card(999, 'A'),
    card(3, 'C'),
  ])
  // A fifth tile pushes out the oldest, template 3, so it stays away although its card is still
  // passed in.
  recordUse(card(4, 'D'))
  expect(getRecentUseCards([card(1, 'A'), card(3, 'C')])).toEqual([card(1, 'A')])
  expect(localStorage.getItem('recentUseCards')).toBe('[{"card_id":1,"member_code":""}]')
})

it("moves a name to a number that still has a deleted card's name", async () => {
  await writeDisplayName(card(999, 'A'), '舊卡')
  await writeDisplayName(card(999, 'B'), '麵店')
  // Both the row of B, the former number, and the old row of A must go, or two names would remain.
  // The quotes check that the name survives the SQL.
  await writeDisplayName(card(999, 'A'), `阿嬤's "麵"`, 'B')
  expect(await readStore('*', 'memberCardSetName')).toEqual([
    { card_id: 999, member_code: 'A', displayName: `阿嬤's "麵"` },
  ])
})

it('goes on after a refusal, and reports it', async () => {
  const send = vi.fn((isTaken: boolean) =>
    isTaken ? Promise.resolve(responseWith(null)) : Promise.reject(refusalWith()),
  )
  expect([await sendEach([true, false, true], send), send.mock.calls.length]).toEqual([[expect.any(ApiFailure)], 3])
})
