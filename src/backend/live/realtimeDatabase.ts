import { EnvConfig } from '@/base/env'
import { onPause, onResume } from '@/device/lifeCycle'
import { sendRequest, url, type Id } from '../http'

/** Whom and what a notice is for; what is missing or empty doesn't narrow it. */
export interface Audience {
  /** 1 while the notice stands. */
  open: number
  DeviceVer_min?: string
  DeviceVer_max?: string
  page?: string[]
  param?: { key: string; value: string | number }[]
  city?: string[]
  area?: string[]
  community?: string[]
}

export interface UpdateNoticeEntry extends Audience {
  AppVersion: string
  targetVersion?: string
  compulsion?: number
  ignore?: number
  title: string
  content: string
}

export interface NoticeEntry extends Audience {
  AppVer_min?: string
  AppVer_Max?: string
  compulsion?: boolean | number
  title: string
  content: string
}

export interface WalletNoticeEntry extends Pick<Audience, 'open' | 'DeviceVer_min' | 'DeviceVer_max'> {
  AppVersion?: string
  targetVersion?: string
  compulsion?: number
  update?: number
  title?: string
  content: string
}

/** What is told to everybody. Its lists may have empty places. */
export interface NoticeControl {
  update?: (UpdateNoticeEntry | null)[]
  notice?: (NoticeEntry | null)[]
  plusPay?: (WalletNoticeEntry | null)[]
}

interface CornerMark {
  idArray?: number[]
  text?: string
  color?: string
}

interface OrderMatch {
  OrderMatchResult?: { MatchStatus: { Id: number }; MatchType: { Id: number } }
  Schedule?: { IsSchedule?: boolean }
}

const firstPause = 1000
const longestPause = 60_000
/** The database speaks every 30 s: after this long without a word the connection is dead. */
const longestSilence = 75_000

/** Hands on the value as it stands and after each change, until the returned function is called. */
function follow<T>(address: string, handler: (value: T | null) => void) {
  let stream: EventSource | undefined
  let timer: ReturnType<typeof setTimeout>
  let pause = firstPause
  let known = ''

  function close() {
    stream?.close()
    clearTimeout(timer)
  }
  function openIn(time: number) {
    clearTimeout(timer)
    timer = setTimeout(open, time)
  }
  function open() {
    close()
    stream = new EventSource(address)
    stream.addEventListener('put', ({ data }) => receive(String(data)))
    // Parts of the value have changed. A new stream begins with all of it.
    stream.addEventListener('patch', open)
    stream.addEventListener('keep-alive', () => openIn(longestSilence))
    stream.addEventListener('error', () => {
      close()
      openIn(pause)
      pause = Math.min(pause * 2, longestPause)
    })
    openIn(longestSilence)
  }
  function receive(text: string) {
    const { path, data } = JSON.parse(text) as { path: string; data: T | null }
    if (path !== '/') return open()
    pause = firstPause
    openIn(longestSilence)
    const value = JSON.stringify(data)
    if (value === known) return
    known = value
    handler(data)
  }

  open()
  const ends = [close, onPause(close), onResume(open)]
  return () => ends.forEach((end) => end())
}

const reference = <T>(base: string, path: string) => ({
  /** The value as it stands; null where there is none. */
  get: async () => (await sendRequest<T>({ method: 'GET', base, path: `${path}.json`, bare: true })).data.Data,
  listen: (handler: (value: T | null) => void) => follow(`${base}${path}.json`, handler),
})

export const noticeControlRef = reference<NoticeControl>(
  EnvConfig.DovrinDatabaseUrl,
  'Bulletin/dovrinNoticeControl/android',
)

/** Marks on the corners of services. */
export const categoryCornerMarkRef = reference<CornerMark[]>(EnvConfig.DovrinDatabaseUrl, 'ECDovrin/CategoryCornerMark')

/** Types of services that may open elsewhere. */
export const redirectToExternalLinkRef = reference<number[]>(
  EnvConfig.DovrinDatabaseUrl,
  'ECDovrin/RedirectToExternalLink',
)

/** How far a new order is with finding its vendor. */
export const orderMatchRef = (orderId: Id) =>
  reference<OrderMatch>(EnvConfig.VendorDatabaseUrl, url`ECommerce/OrderSendJob/${orderId}`)
