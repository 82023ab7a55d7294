/*
 * Checks how member cards travel from the back end through the SQLite tables to the lists and the
 * home screen, and how those tables are upgraded. A real SQLite engine runs behind the mocked
 * device call, so the statements themselves are tested, while the back end is faked for each case.
 * The database lives on from test to test; each load of cards replaces the rows of the one before,
 * which is why most tests begin by serving their own. A member is signed in before every test, and
 * some tests then change that.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { $getLocalStorageControl, $setLocalStorageControl } from '@/base/deviceRecord'
import { runSql } from '@/device/storage/sqlite'
import { widget } from '@/device/widget'
import { fakeBackEnd, refused, success } from '../fakeBackEnd'
import { cardGetCardList, readNamedCards } from './memberCards'
import { storeMembership } from '../session/membership'
import { clearMemberState } from '../store/state'
import { checkSQLVersion, insertStore, readStore, updateStore } from './sqlite'
import { useAppStore } from '../store/appStore'

vi.mock('@/device/storage/sqlite', async () => {
  const { loadEngine } = await import('@/device/storage/sqliteEngine')
  const engine = loadEngine()
  // The database file as bytes, passed into each run and replaced only by runs that declare
  // changes. A statement that writes without declaring it would lose its effect.
  let kept: Uint8Array | undefined
  return {
    runSql: vi.fn<typeof runSql>(async ({ batch, changes }) => {
      const run = await engine
      const { rows, file } = run(batch, kept)
      if (changes) kept = file
      return rows
    }),
  }
})

/**
 * The id is also the day of creation, so a higher id means a newer card. Ids must stay below 10 to
 * give a valid date.
 */
const card = (family_card_id: number, card_id: number | string, member_code: string, change = {}) => ({
  family_card_id,
  card_id,
  member_code,
  card_name: `店${card_id}`,
  card_icon: `/${card_id}.png`,
  card_color: '#fff',
  code_type: 1,
  create_time: `2026-01-0${family_card_id} 08:00:00`,
  customize_name: '怡君',
  favorite: 0,
  personal: 1,
  tablet_id: null,
  tablet_note: null,
  ...change,
})
const serve = (...CardList: unknown[]) => fakeBackEnd({ GetCardList: () => success({ CardList }) })
/**
 * The middle part of the access token, which names the member's account in base64-encoded JSON.
 */
const claims = btoa(JSON.stringify({ ServiceAccountAId: 'yijun' }))
beforeEach(() => storeMembership({ loginType: 3, AccessToken: `head.${claims}.signature` }))

/**
 * Reads the table directly, past the rules of readNamedCards, to show what was really stored.
 */
const kept = () => readStore<{ member_code: string }>('member_code', 'memberCardList', '', 'order by member_code')

describe('member cards', () => {
  it('come newest first under the names that the member gave them, and once each to the home screen', async () => {
    const showCards = vi.spyOn(widget, 'showCards')
    // The quotes in codes and names would break any statement that had values pasted into its
    // text. The empty name for B2 must count as none, so those cards show a composed name below.
    await insertStore('memberCardSetName', [999, 'B"1', '巷口"文具'])
    await insertStore('memberCardSetName', [999, 'B2', ''])
    await updateStore('memberCardSetName', 'displayName = ?', 'member_code = ?', ["阿嬤's 麵店", 'B"1'])
    serve(
      card(1, 7, 'A'),
      card(2, '999', 'B"1'),
      card(3, 999, 'B2'),
      card(4, 7, 'C'),
      card(5, 999, 'B2', { personal: 0 }),
      card(6, 8, 'D', { card_name: null }),
    )
    const cards = await cardGetCardList()
    expect(cards?.map(({ family_card_id, displayName }) => [family_card_id, displayName])).toEqual([
      [6, '怡君的卡'],
      [5, '怡君的店999卡'],
      [4, '店7'],
      [3, '怡君的店999卡'],
      [2, "阿嬤's 麵店"],
      [1, '店7'],
    ])
    const [tiles = []] = showCards.mock.lastCall ?? []
    // Six cards make four tiles, newest first. The second B2 is dropped, and of the two cards with
    // card_id 7 only the newer one stays, while both codes under 999 appear.
    expect(tiles.map(({ CardId, MemberCode }) => [CardId, MemberCode])).toEqual([
      [8, 'D'],
      [999, 'B2'],
      [7, 'C'],
      [999, 'B"1'],
    ])
    expect(tiles[1]?.ImagePath).toContain('/QNP/familyCard/999.png')
  })

  it.each([
    ['the back end fails', () => fakeBackEnd({ GetCardList: () => refused(500000, 500) })],
    ['one of the new ones can not be kept', () => serve(card(1, 7, 'new'), card(2, 7, 'bad', { favorite: {} }))],
  ])('stay as they were when %s', async (_, fail) => {
    serve(card(1, 7, 'old'))
    await cardGetCardList()
    fail()
    expect(await cardGetCardList()).toBeUndefined()
    expect(await kept()).toEqual([{ member_code: 'old' }])
  })

  it('of a former member do not reach a visitor, for whom the host may still take that member', async () => {
    storeMembership({ loginType: 0 })
    // Only the household card, with personal 0, may be kept for a visitor.
    serve(card(1, 7, 'personal'), card(2, 7, 'household', { personal: 0, tablet_id: 1203 }))
    await cardGetCardList()
    expect(await kept()).toEqual([{ member_code: 'household' }])
  })

  it('of a member who signs out meanwhile are not kept', async () => {
    // The member signs out while the first request is under way, so its answer belongs to someone
    // who has left. The household card comes with the second answer, so finding it shows that the
    // cards were asked for again.
    const answers = [[card(1, 7, 'yijun', { personal: 0 })], [card(2, 7, 'household', { personal: 0 })]]
    fakeBackEnd({
      GetCardList() {
        storeMembership({ loginType: 0 })
        return success({ CardList: answers.shift() })
      },
    })
    await cardGetCardList()
    expect(await kept()).toEqual([{ member_code: 'household' }])
  })
})

it("a former member's cards can't be read, even if the app was closed before they were deleted", async () => {
  serve(card(1, 7, 'A'))
  await cardGetCardList()
  clearMemberState()
  // Nothing waits for a deletion here: the cards must be out of reach as soon as the state is
  // cleared. The next load makes cards readable again, and only the new one.
  expect([await readNamedCards(), await kept()]).toEqual([[], []])
  serve(card(2, 7, 'B'))
  await cardGetCardList()
  expect(await readNamedCards()).toHaveLength(1)
})

it('a database that fails to open is opened again a second later, and at the next use', async ({ onTestFinished }) => {
  // Fresh modules are needed because the database must not have been opened yet. The mock is
  // imported again too, since the new sqlite module uses a new instance of it.
  vi.resetModules()
  const [sqlite, { runSql: run }] = [await import('./sqlite'), await import('@/device/storage/sqlite')]
  const read = () => sqlite.readStore('*', 'memberCardList')
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const failure = new Error('busy')
  // Two failures use up the first attempt and its retry a second later, so the read rejects. The
  // single failure further down is made good by the retry.
  vi.mocked(run).mockRejectedValueOnce(failure).mockRejectedValueOnce(failure)
  // The expectation is attached before time moves on, so that the rejection finds a handler when
  // it comes.
  const first = expect(read()).rejects.toThrow()
  await vi.advanceTimersByTimeAsync(1000)
  await first
  vi.mocked(run).mockRejectedValueOnce(failure)
  const second = read()
  await vi.advanceTimersByTimeAsync(1000)
  await expect(second).resolves.toBeInstanceOf(Array)
})

describe('tables of earlier versions', () => {
  const old = ['Ad_ActiveIcon', 'Ad_Page', 'lifeServiceBanner']
  const run = (statement: string) =>
    runSql({ database: '', batch: [{ statement, params: [] }], changes: !statement.startsWith('select') })
  const remaining = async () => {
    const tables = await run(`select name from sqlite_master where name in ('${old.join("','")}') order by name`)
    return tables.map(({ name }) => name)
  }
  const { version } = useAppStore()

  beforeEach(async () => {
    for (const name of old) await run(`create table if not exists ${name} (id)`)
  })

  // Up to 2.6.1 all three tables go, and after 4.7.3 only the banner's is left. 10.0.0 would sort
  // before 4.8.0 as text, so versions must be compared as numbers. Without a recorded version
  // nothing is dropped.
  it.each([
    ['2.5.9', []],
    ['2.6.1', []],
    ['4.7.3', ['lifeServiceBanner']],
    ['4.8.0', old],
    ['10.0.0', old],
    ['', old],
    [version, old],
  ])('after %s these are left: %o', async (before, left) => {
    $setLocalStorageControl('SQLite_version', before)
    await checkSQLVersion()
    expect(await remaining()).toEqual(left)
    expect($getLocalStorageControl('SQLite_version')).toBe(version)
  })

  it('are tried again after a failure', async () => {
    $setLocalStorageControl('SQLite_version', '2.5.9')
    vi.mocked(runSql).mockRejectedValueOnce(new Error('disk full'))
    await expect(checkSQLVersion()).rejects.toThrow()
    // The old version must stay recorded, or the next start would take the upgrade as done and
    // leave the tables behind.
    expect($getLocalStorageControl('SQLite_version')).toBe('2.5.9')
  })
})

it('member cards that come as null are none', async () => {
  serve(card(1, 7, 'A'))
  await cardGetCardList()
  fakeBackEnd({ GetCardList: () => success({ CardList: null }) })
  // An empty list, unlike the undefined of a failed load, is a valid answer and so removes the
  // card stored before.
  expect([await cardGetCardList(), await kept()]).toEqual([[], []])
})
