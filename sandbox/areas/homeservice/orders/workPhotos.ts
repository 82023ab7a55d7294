/*
 * Draws the photos of a visit, before and after the work, and describes them in two linked forms:
 * a template tree of places, and lists of photos that point into it. The place lists drive both: a
 * place's index gives its slot id in templateOf and photosOf, and its drawing gives the path of
 * its picture. workPhotoFiles is filled once when the module loads, so photosOf only builds
 * addresses. A category without places gives an empty template and no photos.
 */
import type { PictureTemplate, ServicePictures } from '../../../../src/backend/records/orders.ts'
import { picture, type StoredFile } from '../../../files.ts'
import type { Order } from '../../../world/orders.ts'
import { box, dot, drawings, grounds, line, placed, sparkle, type Drawing } from '../../../world/servicePictures.ts'

// Photos that the staff take at each visit: the same places before and after the work.

interface Place {
  region: string
  section: string
  slot: string
  drawing: Drawing
}

/**
 * The order matters, because slot ids and Sort come from the index. Paths name only the drawing,
 * so two places with the same drawing would share their photos.
 */
const homePlaces: Place[] = [
  { region: '廚房', section: '流理臺', slot: '水槽與龍頭', drawing: 'faucet' },
  { region: '廚房', section: '流理臺', slot: '爐臺', drawing: 'kitchen' },
  { region: '廚房', section: '地板', slot: '地板全景', drawing: 'cleaning' },
  { region: '客廳', section: '窗邊', slot: '窗邊植栽', drawing: 'plant' },
  { region: '客廳', section: '天花板', slot: '燈具', drawing: 'bulb' },
]
const machinePlaces: Place[] = [
  { region: '冷氣', section: '室內機', slot: '面板', drawing: 'aircon' },
  { region: '冷氣', section: '室內機', slot: '濾網', drawing: 'filter' },
  { region: '冷氣', section: '施作環境', slot: '防護墊', drawing: 'mattress' },
]

/** By the category of the service. */
const placesOf = (category: number) => (category === 1 ? homePlaces : category === 227 ? machinePlaces : [])

const photoPath = (drawing: Drawing, isAfter: boolean, visit: number) =>
  `/work/${drawing}-${isAfter ? 'after' : 'before'}-${visit}.jpg`

/**
 * Spots for the pictures taken before the work. The remainder scatters their second coordinate:
 * 70, 137, 204, 121, 188 and 105, which stays within the picture's height of 280.
 */
const dust = [60, 104, 250, 320, 196, 284].map((x, index) =>
  dot(x, 70 + ((index * 67) % 150), 5 + (index % 3) * 3, '#bdbdbd'),
)

/**
 * After the work the ground changes with the visit, wrapping round when the grounds run out.
 * Before it, the ground is one fixed colour.
 */
function draw(drawing: Drawing, isAfter: boolean, visit: number) {
  const ground = isAfter ? grounds[visit % grounds.length]?.fill : '#e9e6da'
  const marks = isAfter ? sparkle(70, 60) + sparkle(316, 84) : dust.join('')
  const scene = placed(drawings[drawing].join(''), 41, 50, 1.1) + line('M20 253h350', isAfter ? '#0a746b' : '#999', 4)
  return picture(390, 280, box(0, 0, 390, 280, ground ?? '', 0) + scene + marks)
}

/**
 * photosOf looks at two days at most, so these visits cover the paths it can build.
 */
const visits = [0, 1]
/**
 * Eight drawings, two visits and two states make 32 files.
 */
export const workPhotoFiles: Record<string, StoredFile> = Object.fromEntries(
  [...homePlaces, ...machinePlaces].flatMap(({ drawing }) =>
    visits.flatMap((visit) =>
      [false, true].map((isAfter) => [photoPath(drawing, isAfter, visit), draw(drawing, isAfter, visit)]),
    ),
  ),
)

/**
 * A Set keeps the order of first appearance, so regions and sections follow the place list.
 */
const unique = (names: string[]) => [...new Set(names)]
const node = (
  StructureId: number,
  StructureTypeId: number,
  StructureName: string,
  Structure: PictureTemplate[] = [],
) => ({
  StructureId,
  StructureTypeId,
  StructureName,
  Descriptions: '',
  ExampleUri: '',
  Structure,
})

/** Ids of the slots: 1, 2, … before the service, and 101, 102, … after it. */
const slotId = (index: number, isAfter: boolean) => index + (isAfter ? 101 : 1)

/**
 * Builds two trees, before and after, with nodes of type 1 (root), 3 (region), 4 (section) and 5
 * (slot). For category 1 the first tree has the root 1000, the regions 1010 and 1020, and under
 * 1010 the sections 1011 and 1012. The steps of ten leave room for nine sections in a region.
 */
export function templateOf(category: number): PictureTemplate[] {
  const places = placesOf(category)
  if (!places.length) return []
  return [false, true].map((isAfter) => {
    const base = isAfter ? 2000 : 1000
    // Goes through the whole list rather than a filtered one, so that `index` is the place's own
    // and the slot's id equals the StructureId in photosOf.
    const slots = (region: string, section: string) =>
      places.flatMap((place, index) =>
        place.region === region && place.section === section ? node(slotId(index, isAfter), 5, place.slot) : [],
      )
    const sections = (region: string, first: number) =>
      unique(places.filter((place) => place.region === region).map(({ section }) => section)).map((section, index) =>
        node(first + index + 1, 4, section, slots(region, section)),
      )
    const regions = unique(places.map(({ region }) => region)).map((region, index) =>
      node(base + index * 10 + 10, 3, region, sections(region, base + index * 10 + 10)),
    )
    return node(base, 1, isAfter ? '服務後' : '服務前', regions)
  })
}

/** The first visit's photos come with its job, and the second's were added to the order. */
export function photosOf(order: Order, category: number, fileUrl: (path: string) => string): ServicePictures {
  // Expects the dates in ascending order, since a position in the filtered list stands for the
  // visit. Days still to come and dates that can't be parsed drop out, and without a schedule
  // there are no photos.
  const days = (order.customerOrder?.ScheduleDateList ?? []).slice(0, 2).filter((day) => Date.parse(day) < Date.now())
  // Ids step by 40 from visit to visit and by two from place to place. For order 45202 the first
  // place has 4520202 before and 4520203 after the work, and 4520242 and 4520243 on the second
  // visit.
  const ofVisit = (visit: number) =>
    days[visit] === undefined
      ? []
      : placesOf(category).flatMap(({ drawing }, index) =>
          [false, true].map((isAfter) => ({
            Id: order.id * 100 + visit * 40 + slotId(index, false) * 2 + Number(isAfter),
            Uri: fileUrl(photoPath(drawing, isAfter, visit)),
            IsAfter: isAfter,
            StructureId: slotId(index, isAfter),
            Sort: index + 1,
          })),
        )
  const regions = (visit: number) =>
    days[visit] === undefined ? [] : unique(placesOf(category).map(({ region }) => region)).map((Name) => ({ Name }))
  const [first = '', second = ''] = days
  return {
    OrderJob: {
      ServicePictures: ofVisit(0).map((photo) => ({ ...photo, ScheduleStartDate: first })),
      ServiceDatas: [],
      HasExecutionPictureRegions: regions(0),
    },
    OrderCase: {
      ServicePictures: ofVisit(1).map((photo) => ({ ...photo, OrderCaseScheduleDate: second })),
      ServiceDatas: [],
      HasExecutionPictureRegions: regions(1),
    },
  }
}
