import { joinTexts, listOf } from '@/base/data'
import { formatDate } from '@/base/dates'
import type { Evaluation, MatchResults, Vendor } from '@/backend/endpoints/vendors'
import type { OrderDetail } from '@/backend/records/orders'
import { orderDate } from '../../orderDate'

/** The staff who could come, or will come, together at one time. */
export interface VendorSlide {
  serviceTime: { day: string; hours: string }[]
  serviceHour: number
  /** More than one person comes. */
  isTeam: boolean
  /** Only for a result that the member may still choose. */
  matchId?: number
  /** Null for a place that another slide needs, so that all slides are equally high. */
  cards: (Vendor | null)[]
}

/** By vendor id. A vendor without a profile gets no card. */
type Profiles = Record<string, Vendor | null> | null

interface ServiceTime {
  Date: string
  StartTime: string
  DueTime: string
}

/** "09:30:00" without its seconds. */
const toMinutes = (time: string | null) => time?.slice(0, -3)

const timeLine = ({ Date, StartTime, DueTime }: ServiceTime) => ({
  day: orderDate(Date),
  hours: joinTexts([toMinutes(StartTime), toMinutes(DueTime)], '－'),
})

const vendorsOf = (ids: number[], profiles: Profiles) => ids.flatMap((id) => profiles?.[id] ?? [])

const fillUp = (slides: VendorSlide[], size: number) =>
  slides.map((slide) => ({
    ...slide,
    cards: [...slide.cards, ...Array<null>(Math.max(0, size - slide.cards.length)).fill(null)],
  }))

const severalVendors = 2

/** The results among which the member chooses. */
export function resultSlides(results: MatchResults['MatchResults'], profiles: Profiles) {
  const size = Math.max(0, ...results.map(({ Venders }) => listOf(Venders).length))
  const slides = results.map((result): VendorSlide => ({
    serviceTime: [timeLine(result.ServiceTime)],
    serviceHour: result.ServiceTime.ServiceHour,
    isTeam: result.SendJobType === severalVendors,
    matchId: result.Id,
    cards: vendorsOf(
      listOf(result.Venders).map(({ Id }) => Id),
      profiles,
    ),
  }))
  return fillUp(slides, size)
}

/** The staff who are booked, one slide for each date. A time at which several of them come is shown and counted once. */
export function confirmedSlides(schedule: OrderDetail['CustomerOrders']['ScheduleServiceTime'], profiles: Profiles) {
  const dates = [...new Set(schedule.map(({ Date }) => Date))]
  const slides = dates.map((date): VendorSlide => {
    const entries = schedule.filter(({ Date }) => Date === date)
    const cards = vendorsOf([...new Set(entries.map(({ AuthorizationSupplierId: id }) => id))], profiles)
    const times = [...new Map(entries.map((entry) => [entry.StartTime + entry.DueTime, entry])).values()]
    return {
      serviceTime: times.map(timeLine),
      serviceHour: times.reduce((sum, { ServiceHour }) => sum + ServiceHour, 0),
      isTeam: cards.length > 1,
      cards,
    }
  })
  return fillUp(slides, Math.max(0, ...slides.map(({ cards }) => cards.length)))
}

/** Where a rating comes from, and its month. */
export const raterOf = ({ Community, City, Area, ScoreTime }: Evaluation) => ({
  place: Community ? `${Community} 社區` : `${City}${Area}`,
  time: formatDate(ScoreTime, 'YYYY/MM'),
})

/** A vendor with few ratings has this text in place of a score. */
export const isBeingRated = ({ AverageScore }: Vendor) => AverageScore === '統計中'
