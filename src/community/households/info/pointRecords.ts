import { joinTexts, listOf } from '@/base/data'
import type { PointRecord } from '@/backend/endpoints/households'
import type { Id } from '@/backend/http'
import type { HouseholdPoints } from '@/backend/records/households'
import { hostWord } from '@/i18n/hostWords'
import { t } from './texts'
import zhTW from './zhTW.json'

export type PointView = 'total' | 'comm' | 'cash'

/** The server's words, which are Chinese whatever the app's language. */
const { CommonPoint, CashPoint, Product } = zhTW.CommunityPoint

/** The balance of each kind of points, or undefined if the household has no entry. */
export function pointsOf(entries: HouseholdPoints[], tabletId: Id) {
  const entry = entries.find(({ Tablet_id }) => String(Tablet_id) === String(tabletId))
  return entry && listOf(entry.PointDetail).map(({ point }) => point)
}

/** Only with exactly two kinds of points, the second is cash. A household without a balance has none of either. */
export function balancesOf(points: number[] = []) {
  const [comm = 0, second = 0] = points
  const cash = !points.length || points.length === 2 ? second : null
  return { comm, cash, total: comm + (cash ?? 0) }
}

const hasCommonId = ({ PtId }: PointRecord) => PtId === '0'

export function isInView(record: PointRecord, view: PointView) {
  if (view === 'comm') return record.PointName === CommonPoint || hasCommonId(record)
  if (view === 'cash') return record.PointName === CashPoint || !hasCommonId(record)
  return true
}

export const isCredit = ({ Pn }: PointRecord) => Pn === 1

export const formatPoint = (record: PointRecord) => joinTexts([isCredit(record) ? '+' : '-', record.TransferPoint], '')

export function formatType(record: PointRecord) {
  const name = record.PointName || (hasCommonId(record) ? CommonPoint : CashPoint)
  const means = record.CarrierId ? t('CommunityPoint.Carrier') : record.UserId && t('CommunityPoint.Barcode')
  return [hostWord(name), means].filter(Boolean).join(' / ')
}

export const formatFacility = ({ TransferName, PfName }: PointRecord) =>
  t(TransferName === CashPoint ? 'CommunityPoint.ReservePublicUtilities' : 'CommunityPoint.UsePublicUtilities') +
  (PfName ?? '')

const productTag = () => t('CommunityPoint.ProductTag')

/** A note such as "【Menu】湯;飯;" lists products, which get a line each. */
export function formatNote(note: string) {
  const [heading = '', list] = note.split('】')
  const isProductList = list && (heading.includes('Menu') || heading.includes(Product))
  const products = (list ?? '').split(';').filter(Boolean)
  const text = isProductList ? products.map((product) => productTag() + product).join('\n') : note
  return t('CommunityPoint.Note') + t('General.Colon') + text
}

export const formatReceiptRecord = (receipt: string) => receipt.replace(/[^\S\n]/g, '').replaceAll('【】', productTag())
