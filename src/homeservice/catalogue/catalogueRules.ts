import { listOf, type SentList } from '@/base/data'
import type { CornerMark } from '@/backend/live/realtimeDatabase'
import type { ServiceCategory, ServiceEntry } from '@/backend/records/services'

export const highlightCategoryTypeId = -999

type HighlightGroup = Pick<ServiceEntry, 'typeId' | 'typeName' | 'iconName'> & { mainData: ServiceEntry[] }

/** Groups are in the order in which their sub-types first appear. */
export function groupBySubType(services: ServiceEntry[]) {
  const groups = new Map<string, HighlightGroup>()
  for (const service of services) {
    const { typeId, typeName, iconName } = service
    const group = groups.get(`${typeId}`) ?? { typeId, typeName, iconName, mainData: [] }
    group.mainData.push(service)
    groups.set(`${typeId}`, group)
  }
  return [...groups.values()]
}

/** The remembered category, else the route's, else the first. `missingId` is set if the region lacks the wanted one. */
export function chooseCategory(categories: ServiceCategory[], remembered: string | number, routeTypeId?: string) {
  const wanted = Number(remembered) || Math.max(Number(routeTypeId) || 0, 0)
  const found = categories.find(({ typeParent }) => typeParent === wanted)
  return { category: found ?? categories[0], missingId: wanted && !found ? wanted : undefined }
}

/** The marks by category id. An entry without ids ends the list, and a later entry overwrites an earlier one. */
export function cornerMarksOf(entries: SentList<CornerMark>) {
  const marks = new Map<string, { text: string; color: string }>()
  for (const { idArray, text, color } of listOf(entries)) {
    if (!idArray?.length) break
    if (text && color) for (const id of idArray) marks.set(`${id}`, { text, color })
  }
  return marks
}
