import { listOf, type SentList } from '@/base/data'
import type { Id } from '@/backend/http'
import type { PictureTemplate } from '@/backend/records/orders'
import type { ExecutionPhoto, ServicePhotos } from '../servicePhotos'

// A service's photo template is a tree: regions ("客廳") hold sections ("地板"), which hold the slots of the photos.
const nodeKind = { region: 3, section: 4 }

type Nodes = SentList<PictureTemplate>

/** The nodes of one kind in reading order. The tree below a match isn't searched. */
const findNodes = (nodes: Nodes, kind: number): PictureTemplate[] =>
  listOf(nodes).flatMap((node) => (node.StructureTypeId === kind ? node : findNodes(node.Structure, kind)))

export const regionNames = (template: Nodes) => [
  ...new Set(findNodes(template, nodeKind.region).map(({ StructureName }) => StructureName)),
]

/** The id of the section that holds a slot; undefined for a slot that is unknown or outside of all sections. */
function sectionOf(nodes: Nodes, slot: Id, section?: Id): Id | undefined {
  for (const node of listOf(nodes)) {
    if (String(node.StructureId) === String(slot)) return section
    const found = sectionOf(
      node.Structure,
      slot,
      node.StructureTypeId === nodeKind.section ? node.StructureId : section,
    )
    if (found !== undefined) return found
  }
  return undefined
}

export interface PhotoChoice {
  isAfter: boolean
  /** Empty for all days. */
  date: string
  region: string
}

/** The photos of the chosen day. All of them, sorted by day, if none is chosen or if it has no photos. */
export function chosenPhotos({ orderTaskImg: photos }: ServicePhotos, { isAfter, date }: PhotoChoice) {
  const ofSide = photos.filter((photo) => photo.IsAfter === isAfter && photo.date)
  const ofDay = ofSide.filter((photo) => photo.date === date)
  if (ofDay.length) return ofDay
  const days = [...new Set(ofSide.map((photo) => photo.date))]
  return days.flatMap((day) => ofSide.filter((photo) => photo.date === day))
}

export interface PhotoSection {
  id: Id
  name: string
  photos: ExecutionPhoto[]
}

/** A card for each day, with all sections of the chosen region, also those without photos. */
export function photoCards(data: ServicePhotos, choice: PhotoChoice): { date: string; sections: PhotoSection[] }[] {
  const tree = data.servicePictureTemplate[choice.isAfter ? 1 : 0]?.Structure
  const region = listOf(tree).find(({ StructureName }) => StructureName === choice.region)
  const photos = chosenPhotos(data, choice).map((photo) => ({ photo, section: sectionOf(tree, photo.StructureId) }))
  return (choice.date ? [choice.date] : data.allDispatchDates).map((date) => ({
    date,
    sections: listOf(region?.Structure).map(({ StructureId: id, StructureName: name }) => ({
      id,
      name,
      photos: photos.flatMap(({ photo, section }) => (section === id && photo.date === date ? photo : [])),
    })),
  }))
}

/** The newest day that has photos of this side; empty if there are none. */
export const newestDay = ({ orderTaskImg: photos, allDispatchDates: dates }: ServicePhotos, isAfter: boolean) =>
  dates.find((date) => photos.some((photo) => photo.IsAfter === isAfter && photo.date === date)) ?? ''
