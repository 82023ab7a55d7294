/*
 * Composes the pictures of the sample stores from drawn fragments and lists them by path. Each
 * kind of goods has one drawing on a shared stage, which draw sets into a square or into one of
 * three wide scenes under an awning. storePicture builds the paths for this table and for the
 * answers of the store areas, so both stay in step. The table is filled once, when the module
 * loads.
 */
import { picture, type StoredFile } from '../../files.ts'
import { box, dot, drawings as household, grounds, line, placed, shape, sparkle } from '../../world/servicePictures.ts'

const [teal, dark, leaf] = ['#15beae', '#0a746b', '#46b49a']
const [blue, navy, sky] = ['#3876c0', '#2a5f9e', '#8fb6e2']
const [orange, amber, cream] = ['#ff773d', '#fcbb5d', '#faf9f0']

/**
 * Three wisps, 18 apart, around x 140, the middle of the stage.
 */
const steam = (colour: string) => line('M122 84q-7-10 0-20M140 78q-7-10 0-20M158 84q-7-10 0-20', colour, 4)

/** What a store sells, on the ground line of a 280 × 200 stage. */
// prettier-ignore
const drawings = {
  coffee: [steam(sky), line('M178 120h12a18 18 0 0 1 0 36h-12', blue, 10), shape('M92 100h92v50a32 32 0 0 1-32 32h-28a32 32 0 0 1-32-32z', blue), box(88, 96, 100, 10, navy, 5), dot(138, 140, 14, amber), box(76, 178, 124, 6, dark, 3)],
  noodles: [steam(leaf), line('M160 104l46-46M172 108l46-40', dark, 5), shape('M70 118h140a70 62 0 0 1-42 60h-56a70 62 0 0 1-42-60z', orange), box(64, 108, 152, 14, cream, 7), line('M86 108q10-14 22 0t22 0t22 0t22 0t22 0', amber, 7), box(112, 174, 56, 9, navy, 4)],
  bread: [box(64, 150, 152, 33, blue, 8), line('M72 160h136M72 172h136', sky, 3), shape('M84 152v-26a18 18 0 0 1 6-35h64a18 18 0 0 1 6 35v26z', amber), line('M104 106l10 14M126 106l10 14M148 106l6 9', cream, 5), line('M176 150l28-74', orange, 18), line('M184 118l10 4M190 100l10 4', cream, 4)],
  tea: [line('M150 88l14-50', dark, 8), shape('M96 92h88l-11 91h-66z', sky), shape('M99 116h82l-8 67h-66z', amber), box(88, 82, 104, 12, orange, 6), ...[[118, 172], [134, 174], [150, 172], [162, 164], [126, 160], [143, 160]].map(([x = 0, y = 0]) => dot(x, y, 6, navy))],
  cake: [dot(140, 66, 9, orange), line('M140 58q2-10 10-12', dark, 3), box(98, 86, 84, 38, cream, 8), shape('M98 104v-10a8 8 0 0 1 8-8h68a8 8 0 0 1 8 8v10q-10 14-21 0t-21 0t-21 0t-13 0z', orange), box(80, 122, 120, 50, blue, 8), line('M82 138q12 14 24 0t24 0t24 0t24 0t20 0', cream, 6), box(68, 172, 144, 11, navy, 5)],
  pharmacy: [box(92, 104, 66, 79, cream, 12), box(100, 88, 50, 18, dark, 5), box(92, 122, 66, 42, teal, 0), shape('M120 128h10v10h10v10h-10v10h-10v-10h-10v-10h10z', cream), box(168, 140, 46, 43, blue, 8), line('M180 162h22', cream, 6), dot(78, 174, 9, orange), dot(66, 160, 7, amber)],
  salon: [line('M112 78l52 74M168 78l-52 74', sky, 9), dot(140, 116, 6, navy), line('M100 168a14 14 0 1 0 18-18zM180 168a14 14 0 1 1-18-18z', orange, 9), box(196, 112, 22, 71, teal, 6), box(201, 98, 12, 16, dark, 3), box(62, 126, 14, 57, amber, 4), line('M76 134h10M76 146h10M76 158h10M76 170h10', amber, 4)],
  books: [box(78, 160, 124, 23, blue, 4), box(92, 137, 104, 23, orange, 4), box(84, 114, 110, 23, teal, 4), box(92, 119, 8, 13, cream, 2), box(100, 142, 8, 13, cream, 2), box(88, 165, 8, 13, cream, 2), shape('M140 104q-24-18-46-6V64q22-12 46 6 24-18 46-6v34q-22-12-46 6z', cream), line('M140 72v30', amber, 4)],
  bicycle: [dot(92, 152, 31, navy), dot(92, 152, 22, '#e9f1fa'), dot(188, 152, 31, navy), dot(188, 152, 22, '#e9f1fa'), line('M92 152l26-44h52l18 44M118 108l22 44 30-44M92 152h48M166 94l22 58', orange, 7), line('M108 102h24M156 90h20', dark, 8)],
  plant: household.plant,
  pet: household.pet,
  laundry: household.washer,
  fruit: household.fruit,
  towels: household.towels,
}

/**
 * A new drawing extends this type and gets its four pictures without further changes.
 */
export type Goods = keyof typeof drawings

/** The path on the file host. View 0 is a square for lists, view 1 leaves room for a navbar. */
export const storePicture = (goods: Goods, view: 0 | 1 | 2 | 3 = 0) => `/stores/${goods}-${view}.jpg`

function draw(goods: Goods, view: number, order: number) {
  // Adding the view moves each next view of the same goods on to the next ground, and the
  // remainder wraps around at the end.
  const { fill, arch } = grounds[(order + view) % grounds.length] ?? grounds[0]
  // The arch comes first so that the goods are painted over it. The two added hex digits are the
  // alpha part, so arch has to be a six-digit colour.
  const scene = shape('M48 184V104a92 92 0 0 1 184 0v80z', `${arch}3d`) + drawings[goods].join('')
  // Moving the scene by -30 takes its middle from 140 to 110, the middle of the square.
  if (view === 0)
    return picture(220, 220, box(0, 0, 220, 220, fill, 0) + placed(scene + line('M42 184h196', dark, 4), -30, 12))
  // The scene is scaled by 1.1 and moved down by 50, so its base at 184 lands at 252.4, just on
  // this line. Sideways, 140 becomes 195, half of 390.
  const ground = line('M0 253h390', dark, 4)
  // Six strips of 65 fill the width. Odd strips are cream, and the others are blue in view 1, teal
  // in view 2 and orange in view 3.
  const awning = [0, 1, 2, 3, 4, 5].map((strip) =>
    shape(`M${strip * 65} 0h65v26a32 20 0 0 1-65 0z`, strip % 2 ? cream : ([blue, teal, orange][view - 1] ?? blue)),
  )
  // View 2 has a half-size plant on the right; views 1 and 3 have sparkles, each 143 from the
  // middle.
  const sides = view === 2 ? placed(household.plant.join(''), 268, 160, 0.5) : sparkle(52, 130) + sparkle(338, 110)
  return picture(390, 280, box(0, 0, 390, 280, fill, 0) + awning.join('') + ground + sides + placed(scene, 41, 50, 1.1))
}

/** The stores around a community, in the shape of their list's cover. */
export const streetPicture = '/stores/street.jpg'

/**
 * At a scale of 0.62, the base at 184 lands at 150, where the street's ground line runs, and the
 * second drawing is centred at 195.
 */
const street = [drawings.fruit, drawings.coffee, drawings.books].map((goods, place) =>
  placed(goods.join(''), place * 128 - 20, 36, 0.62),
)

/**
 * The street and 14 goods in four views make 57 entries. The order is the position in drawings, so
 * moving a drawing there changes its grounds.
 */
export const storePictures = Object.fromEntries([
  [
    streetPicture,
    picture(390, 174, box(0, 0, 390, 174, grounds[0].fill, 0) + street.join('') + line('M0 150h390', dark, 4)),
  ],
  ...(Object.keys(drawings) as Goods[]).flatMap((goods, order) =>
    ([0, 1, 2, 3] as const).map((view): [string, StoredFile] => [storePicture(goods, view), draw(goods, view, order)]),
  ),
])
