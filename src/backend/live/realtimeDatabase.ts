import { EnvConfig } from '@/base/env'
import { parseRecord } from '@/base/storage'
import { onPause, onResume } from '@/device/lifeCycle'
import { sendRequest, url, type Id } from '../http'

/** Targeting of a notice. A missing or empty field matches everyone. */
export interface Audience {
  /** 1 while the notice is active. */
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

/** App-wide update prompts and notices. The arrays can have gaps. */
export interface NoticeControl {
  update?: (UpdateNoticeEntry | null)[]
  notice?: (NoticeEntry | null)[]
  plusPay?: (WalletNoticeEntry | null)[]
}

export interface CornerMark {
  idArray?: number[]
  text?: string
  color?: string
}

interface OrderMatch {
  OrderMatchResult?: { MatchStatus: { Id: number }; MatchType?: { Id: number } | null }
  Schedule?: { IsSchedule?: boolean }
}

const firstPause = 1000
const longestPause = 60_000
/** The database sends a keep-alive every 30 s; after this much silence the connection counts as dead. */
const longestSilence = 75_000

/** Calls `handler` with the current value and after each change. Returns the unsubscribe function. */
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
    // On a partial update, reconnect: a new stream starts with the whole value.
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
    const event = parseRecord<{ path: string; data: T | null }>(text)
    if (!event) return
    const { path, data } = event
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
  /** Reads the current value once; null if there is none. */
  get: async () => (await sendRequest<T>({ method: 'GET', base, path: `${path}.json`, bare: true })).Data,
  listen: (handler: (value: T | null) => void) => follow(`${base}${path}.json`, handler),
})

export const noticeControlRef = reference<NoticeControl>(
  EnvConfig.DovrinDatabaseUrl,
  'Bulletin/dovrinNoticeControl/android',
)

/** Corner badges of service categories. */
export const categoryCornerMarkRef = reference<CornerMark[]>(EnvConfig.DovrinDatabaseUrl, 'ECDovrin/CategoryCornerMark')

/** Service types that may open an external link. */
export const redirectToExternalLinkRef = reference<number[]>(
  EnvConfig.DovrinDatabaseUrl,
  'ECDovrin/RedirectToExternalLink',
)

/** The vendor matching status of a new order. */
export const orderMatchRef = (orderId: Id) =>
  reference<OrderMatch>(EnvConfig.VendorDatabaseUrl, url`ECommerce/OrderSendJob/${orderId}`)
