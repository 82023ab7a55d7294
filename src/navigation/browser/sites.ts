import { EnvConfig } from '@/base/env'
import { parseAddress } from '@/device/openAddress'

/** Base URLs of our own web sites. */
const sites = {
  marlo99: EnvConfig.MarketUrl,
  taxi: EnvConfig.TaxiUrl,
  informationStation: EnvConfig.CMSUrl.replace('#/', ''),
  bill: new URL('..', EnvConfig.BillServiceAPI).href,
  quiz: `${EnvConfig.QuizWebUrl}quiz`,
  game: EnvConfig.GameWebUrl,
  EvChargingCashier: `${EnvConfig.ECommerceURI}payment/EvChargingCashier`,
  constructionService: EnvConfig.ConstructionMobileWebUrl,
  ecWeb: EnvConfig.ECommerceWebURI,
  inAppPages: EnvConfig.InAppPagesUrl,
}
export type SiteKind = keyof typeof sites

export const siteKinds = Object.keys(sites) as SiteKind[]

/** Whether a URL belongs to one of our own sites, after normalising it as a browser would. */
export const $DomainUrlCheck = (url: string, kind: SiteKind) => parseAddress(url)?.href.startsWith(sites[kind]) ?? false

export const isOurs = (url: string) => siteKinds.some((site) => $DomainUrlCheck(url, site))

const originOf = (kind: SiteKind) => new URL(sites[kind]).origin

/** JavaScript source of a condition that is true only on this site. Pages can't spoof their origin. */
export const isPageOf = (kind: SiteKind) =>
  `location.origin === ${JSON.stringify(originOf(kind))} && location.href.startsWith(${JSON.stringify(sites[kind])})`

/** Maps a link to an information station page, old or new, to its current path. */
export function $replaceCommitteeUrl(link: string) {
  const path = link.replace(EnvConfig.CMSUrl, '').replace(sites.informationStation, '')
  if (!path || path === 'news') return 'v3news'
  return path.includes('v3newsDetail/') ? path : path.replace('newsDetail/', 'v3newsDetail/')
}
