import { listOf, type SentList } from '@/base/data'
import { formatDate } from '@/base/dates'
import {
  orderSendJobPictureStructureV2OrderImages,
  orderSendJobServiceServicePictureTemplate,
} from '@/backend/endpoints/vendors'
import { dataOf, type Id } from '@/backend/http'
import type { PictureTemplate, ServicePicture } from '@/backend/records/orders'

// Photos that service staff took, before and after their work.

const photoSlot = 5

/** A photo or a document of the work. `date` is "2026/03/01", or empty for a photo without a visit. */
export type ExecutionPhoto = ServicePicture & { imageSource: 'DISPATCH_UPLOAD' | 'ORDER_UPLOAD'; date: string }

export interface ServicePhotos {
  /** In the order in which they are shown. */
  orderTaskImg: ExecutionPhoto[]
  /** Documents of the service, shown as pictures. */
  acceptanceImg: ServicePicture[]
  /** The days of the service, the newest first. */
  allDispatchDates: string[]
  /** The names of the regions that have photos. */
  hasExecutionPictureRegions: string[]
  servicePictureTemplate: PictureTemplate[]
}

export const noServicePhotos: ServicePhotos = {
  orderTaskImg: [],
  acceptanceImg: [],
  allDispatchDates: [],
  hasExecutionPictureRegions: [],
  servicePictureTemplate: [],
}

const slotsOf = (template: PictureTemplate[]): number[] =>
  template.flatMap((node) => (node.StructureTypeId === photoSlot ? node.StructureId : slotsOf(listOf(node.Structure))))

const dayOf = (date: string | null | undefined) => formatDate(date, 'YYYY/MM/DD')

const sorted = <Picture extends ServicePicture>(pictures: SentList<Picture>) =>
  listOf(pictures).sort((a, b) => a.Sort - b.Sort)

const unique = <T>(values: T[]) => [...new Set(values)]

export async function loadServicePhotos(
  OrderId: Id,
  { service_id, ScheduleDateList }: { service_id: number; ScheduleDateList: string[] | null },
): Promise<ServicePhotos> {
  const [{ OrderJob, OrderCase }, servicePictureTemplate] = await Promise.all([
    orderSendJobPictureStructureV2OrderImages({ OrderId }).then(dataOf),
    orderSendJobServiceServicePictureTemplate({ serviceId: service_id })
      .then((answer) => listOf(dataOf(answer).Structure))
      .catch(() => []), // without it, the photos keep the order in which they were taken
  ])
  const slots = slotsOf(servicePictureTemplate)
  const bySlot = <Picture extends ServicePicture>(pictures: Picture[]) =>
    pictures.filter(({ Uri }) => Uri).sort((a, b) => slots.indexOf(a.StructureId) - slots.indexOf(b.StructureId))

  const photos: ExecutionPhoto[] = [
    ...sorted(OrderJob?.ServicePictures).map((photo) => ({
      ...photo,
      imageSource: 'DISPATCH_UPLOAD' as const,
      date: dayOf(photo.ScheduleStartDate),
    })),
    ...sorted(OrderCase?.ServicePictures).map((photo) => ({
      ...photo,
      imageSource: 'ORDER_UPLOAD' as const,
      date: dayOf(photo.OrderCaseScheduleDate),
    })),
  ]
  const days = [...listOf(ScheduleDateList).map(dayOf), ...photos.map(({ date }) => date)].filter(Boolean)
  const regions = [OrderJob, OrderCase].flatMap((source) => listOf(source?.HasExecutionPictureRegions))
  return {
    orderTaskImg: bySlot(photos),
    acceptanceImg: bySlot(sorted([...listOf(OrderJob?.ServiceDatas), ...listOf(OrderCase?.ServiceDatas)])),
    allDispatchDates: unique(days).sort().reverse(),
    hasExecutionPictureRegions: unique(regions.map(({ Name }) => Name)),
    servicePictureTemplate,
  }
}
