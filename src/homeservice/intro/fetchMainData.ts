import { mainScoreStatistic } from '@/backend/endpoints/services'
import { dataOf } from '@/backend/http'
import type { Promotion, Service } from '@/backend/records/services'
import { $DomainUrlCheck } from '@/navigation/browser/sites'
import { loadPurifier } from '@/ui/content/safeHtml'
import { readPromotions } from '../parts/readPromotions'
import { isRedirected, readRedirection, readService, serviceIsNotAvaliable } from '../serviceRecord'
import { fetchRatingData, type Rating } from './ratings/ratings'

/** Everything that the introduction page shows about a service. */
export interface Intro {
  service: Service
  ratingAverage: number
  ratingAmount: number
  topFiveList: Rating[]
  /** The page then shows no ratings, and a retry line. */
  ratingsFailed?: boolean
  promotion?: Promotion
  /** Set for a service that is ordered on a web page. */
  redirection?: { uri: string } | null
}

async function fetchRatings(serviceId: string) {
  const [{ SameSubcategory: ratings }, topFiveList] = await Promise.all([
    mainScoreStatistic({ serviceId }).then(dataOf),
    fetchRatingData(serviceId, 0, 5),
  ])
  return { ratingAverage: ratings?.AverageScore ?? 0, ratingAmount: ratings?.Count ?? 0, topFiveList }
}

const noRatings = { ratingAverage: 0, ratingAmount: 0, topFiveList: [] }

/** Null if there is no such service. Of a closed one, only the record counts. */
export async function fetchMainData(service_id: string): Promise<Intro | null> {
  const purifier = loadPurifier().catch(() => undefined)
  const reading = fetchRatings(service_id).catch(() => ({ ...noRatings, ratingsFailed: true }))
  const service = await readService(service_id)
  if (!service) return null
  if (serviceIsNotAvaliable(service)) return { service, ...noRatings }
  const [ratings, [promotion], redirection] = await Promise.all([
    reading,
    service.has_promotion ? readPromotions(service_id) : [],
    readRedirection(service),
    purifier,
  ])
  return { service, ...ratings, promotion, redirection }
}

/** Services that are ordered elsewhere have no ratings here, except the taxi. */
export const canShowRatingInfo = ({ service, redirection }: Intro) =>
  !isRedirected(service) || $DomainUrlCheck(redirection?.uri ?? '', 'taxi')
