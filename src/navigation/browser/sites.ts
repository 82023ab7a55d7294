import { EnvConfig } from '@/base/env'
import { parseAddress } from '@/device/openAddress'

/** Where the maker's own web sites begin. */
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

/** Whether a page belongs to one of the maker's sites. Its address is read as the browser reads it. */
export const $DomainUrlCheck = (url: string, kind: SiteKind) => parseAddress(url)?.href.startsWith(sites[kind]) ?? false

const originOf = (kind: SiteKind) => new URL(sites[kind]).origin

/** A condition for scripts that holds in pages of this site only. A page can't bend the comparison of its origin. */
export const isPageOf = (kind: SiteKind) =>
  `location.origin === ${JSON.stringify(originOf(kind))} && location.href.startsWith(${JSON.stringify(sites[kind])})`

/** The path, on the information station as it is today, of a link to any of its pages. */
export function $replaceCommitteeUrl(link: string) {
  const path = link.replace(EnvConfig.CMSUrl, '').replace(sites.informationStation, '')
  if (!path || path === 'news') return 'v3news'
  return path.includes('v3newsDetail/') ? path : path.replace('newsDetail/', 'v3newsDetail/')
}
