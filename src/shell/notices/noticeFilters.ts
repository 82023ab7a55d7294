/*
 * Decides which update, notice or wallet message a reader gets to see. Each exported filter first
 * narrows its list with `entriesFor`, which keeps open entries that pass the filter's own tests
 * for versions, page and place. Updates and wallet messages then go through `mostUrgent`, while
 * notices keep the order of the list and the first one wins. The filters hold no state and show
 * nothing: the caller gathers the `Reader` and opens the dialog.
 */
import { $versionCompare } from '@/base/formats'
import type { Audience, NoticeEntry, UpdateNoticeEntry, WalletNoticeEntry } from '@/backend/live/realtimeDatabase'
import type { CommunityEntry } from '@/backend/store/communities'

/** The app and device that notices are filtered by. */
interface Phone {
  appVersion: string
  systemVersion: string
}

/** Also the current page and the user's communities. */
export interface Reader extends Phone {
  page: string
  /**
   * Compared as text with the values in an entry, so 7 and "7" are the same.
   */
  params: Record<string, string | number | undefined>
  /**
   * With an empty list, entries that name a place are left out and those without one still pass.
   */
  communities: CommunityEntry[]
  /** Updates up to this version are no longer offered. */
  ignoredVersion: string
}

/** "page" selects only notices for specific pages; otherwise app-wide notices count too. */
type Mode = 'page' | undefined
/**
 * The whole list may be absent, and single places in it may be null. Both simply yield no entry.
 */
type List<Entry> = (Entry | null)[] | null | undefined

/** The lists are edited by hand: skips gaps and malformed entries. */
const entriesFor = <Entry extends { open: number }>(list: List<Entry>, test: (entry: Entry) => boolean) =>
  Object.values(list ?? []).filter((entry): entry is Entry => {
    // A test can throw on a field of the wrong type. Caught here, that costs one entry; outside
    // the filter it would cost the whole list.
    try {
      return entry?.open === 1 && test(entry)
    } catch {
      return false
    }
  })

/** An empty bound means no limit. */
const isWithin = (version: string, lowest?: string, highest?: string) =>
  !(lowest && $versionCompare(lowest, version) > 0) && !(highest && $versionCompare(version, highest) > 0)

const isForSystem = ({ DeviceVer_min, DeviceVer_max }: WalletNoticeEntry | Audience, { systemVersion }: Phone) =>
  isWithin(systemVersion, DeviceVer_min, DeviceVer_max)

function checkShowPage({ page, param }: Audience, reader: Reader, mode: Mode) {
  // An entry without pages is app-wide. It passes normally, but not in "page" mode, or opening a
  // page would bring it up again.
  if (!page?.length) return mode !== 'page'
  const isMet = ({ key, value }: { key: string; value: string | number }) => {
    // `??` replaces just null and undefined, so a parameter of 0 still counts as given and matches
    // "0".
    const given = reader.params[key] ?? ''
    return given !== '' && String(given) === String(value)
  }
  // One matching parameter is enough, and an entry without parameters fits every state of its
  // pages.
  return page.includes(reader.page) && (!param?.length || param.some(isMet))
}

/**
 * The three lists are alternatives: one hit in one home is enough, and an entry that names no
 * place is for everybody. Districts are written with their city in front, so a home in 臺北市 and 大安區
 * matches "臺北市大安區". City and district have to come from the same home.
 */
const checkShowArea = ({ city, area, community }: Audience, { communities }: Reader) =>
  [city, area, community].every((names) => !names?.length) ||
  communities.some(
    (home) =>
      (home.city && city?.includes(home.city)) ||
      (home.city && home.area && area?.includes(home.city + home.area)) ||
      community?.includes(home.community),
  )

/** Forced entries first, then the newest version. */
const mostUrgent = <Entry extends { AppVersion?: string; compulsion?: number }>(entries: Entry[]): Entry | undefined =>
  entries.sort(
    (a, b) =>
      Number(b.compulsion === 1) - Number(a.compulsion === 1) ||
      $versionCompare(b.AppVersion ?? '', a.AppVersion ?? ''),
  )[0]

/**
 * Having ignored 99.0 hides 99.0 and older, but 99.0.1 is offered again. Forced updates can't be
 * ignored, nor can entries that don't allow it with `ignore`.
 */
const isIgnored = ({ ignore, compulsion, AppVersion }: UpdateNoticeEntry, { ignoredVersion }: Reader) =>
  ignore === 1 && compulsion !== 1 && $versionCompare(AppVersion, ignoredVersion) <= 0

/**
 * `AppVersion` is the version on offer and must be above the installed one. `targetVersion` is the
 * highest installed version that gets the offer: with 4.20.1, an app at 4.20.2 hears nothing.
 */
export const updateFilter = (list: List<UpdateNoticeEntry>, reader: Reader, mode?: Mode) =>
  mostUrgent(
    entriesFor(
      list,
      (entry) =>
        $versionCompare(entry.AppVersion, reader.appVersion) > 0 &&
        !isIgnored(entry, reader) &&
        isForSystem(entry, reader) &&
        isWithin(reader.appVersion, '', entry.targetVersion) &&
        checkShowPage(entry, reader, mode) &&
        checkShowArea(entry, reader),
    ),
  )

export const noticeFilter = (list: List<NoticeEntry>, reader: Reader, mode?: Mode) =>
  entriesFor(
    list,
    (entry) =>
      isForSystem(entry, reader) &&
      isWithin(reader.appVersion, entry.AppVer_min, entry.AppVer_Max) &&
      checkShowPage(entry, reader, mode) &&
      checkShowArea(entry, reader),
  )[0]

/** The notice to show before the e-wallet opens. */
export const plusPayFilter = (list: List<WalletNoticeEntry>, phone: Phone) =>
  mostUrgent(
    entriesFor(
      list,
      (entry) =>
        (!entry.AppVersion || $versionCompare(entry.AppVersion, phone.appVersion) > 0) &&
        isForSystem(entry, phone) &&
        isWithin(phone.appVersion, '', entry.targetVersion),
    ),
  )
