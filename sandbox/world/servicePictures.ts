/*
 * Draws the pictures of the home services as SVG markup and files them under their paths. Small
 * helpers return markup strings, `drawings` combines these into objects on a common stage, and
 * `stage` sets an object before an arch. `draw` and `drawBanner` then scale that scene into a
 * thumbnail, two wide views and a banner. `servicePictures` does this for each drawing when the
 * module loads. The parts fit together by shared coordinates: the middle of a stage is x = 140 and
 * its ground is y = 184, so a change to either affects the offsets in both drawing functions.
 */
import { picture, type StoredFile } from '../files.ts'

const [teal, dark, leaf] = ['#15beae', '#0a746b', '#46b49a']
const [blue, navy, sky] = ['#3876c0', '#2a5f9e', '#8fb6e2']
const [orange, amber, cream] = ['#ff773d', '#fcbb5d', '#faf9f0']

/**
 * Corners are rounded by 6 unless told otherwise; backgrounds, bands and labels that need square
 * corners pass 0. A radius of half the height gives round ends, as with the towels: 13 for a
 * height of 26.
 */
export const box = (x: number, y: number, width: number, height: number, fill: string, radius = 6) =>
  `<rect x="${x}" y="${y}" width="${width}" height="${height}" rx="${radius}" fill="${fill}"/>`
export const dot = (x: number, y: number, radius: number, fill: string) =>
  `<circle cx="${x}" cy="${y}" r="${radius}" fill="${fill}"/>`
/**
 * An open path is filled as if it were closed, but has no outline of its own.
 */
export const shape = (path: string, fill: string) => `<path d="${path}" fill="${fill}"/>`
/**
 * `fill="none"` is needed because SVG would otherwise fill the area within a bent path with black.
 */
export const line = (path: string, colour: string, width = 5) =>
  `<path d="${path}" fill="none" stroke="${colour}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round"/>`
/**
 * The point given is the top tip, not the middle: the star reaches 12 to either side and 24 down,
 * so its centre is at `y + 12`.
 */
export const sparkle = (x: number, y: number) =>
  shape(`M${x} ${y}c2 8 4 10 12 12-8 2-10 4-12 12-2-8-4-10-12-12 8-2 10-4 12-12z`, amber)
/**
 * The strip of tape is 14 wide, centred, and a third of the height long. For `carton(84, 92, 112,
 * 91)` it starts at 84 + 56 - 7 = 133, so its middle is at 140.
 */
const carton = (x: number, y: number, width: number, height: number, fill = amber) =>
  box(x, y, width, height, fill) + box(x + width / 2 - 7, y, 14, height / 3, cream, 0)
/**
 * The height is fixed so that wheels touch the ground: 168 plus the radius of 15 is 183, where the
 * standing objects end too.
 */
const wheel = (x: number) => dot(x, 168, 15, navy) + dot(x, 168, 6, cream)

/** Everyday objects that stand on the ground line of a 280 × 200 stage. */
// prettier-ignore
export const drawings = {
  cleaning: [dot(100, 104, 14, cream), dot(122, 98, 18, cream), dot(146, 104, 14, cream), shape('M76 108h96l-9 68a8 8 0 0 1-8 7H93a8 8 0 0 1-8-7z', blue), box(67, 104, 114, 16, sky), box(138, 118, 26, 36, amber), shape('M190 118h20l8 18v47h-36v-47z', orange), box(193, 104, 14, 14, cream, 0), box(184, 92, 32, 12, dark, 4), box(182, 148, 36, 18, cream, 0), sparkle(166, 44)],
  kitchen: [shape('M122 30h36v24l36 22H86l36-22z', sky), box(80, 74, 120, 9, navy, 4), box(76, 132, 128, 51, blue), box(70, 128, 140, 10, navy, 4), box(112, 102, 56, 26, orange), box(104, 99, 72, 7, amber, 3), box(92, 156, 96, 20, cream, 4), dot(116, 147, 4, cream), dot(140, 147, 4, amber), dot(164, 147, 4, cream)],
  aircon: [box(72, 66, 136, 52, sky, 12), shape('M72 102V78a12 12 0 0 1 12-12h112a12 12 0 0 1 12 12v24z', cream), dot(192, 82, 4, teal), box(86, 107, 108, 4, navy, 2), ...[100, 128, 156, 184].map((x) => line(`M${x} 132c3 12-9 14-6 28`, blue)), sparkle(140, 30)],
  washer: [box(92, 66, 96, 117, cream, 12), shape('M92 92V78a12 12 0 0 1 12-12h72a12 12 0 0 1 12 12v14z', blue), dot(172, 79, 6, amber), box(104, 76, 28, 6, sky, 3), dot(140, 136, 34, navy), dot(140, 136, 26, sky), shape('M114 136q13-10 26 0t26 0a26 26 0 0 1-52 0z', teal), dot(204, 104, 9, cream), dot(212, 128, 5, cream), sparkle(72, 96)],
  mattress: [box(62, 96, 14, 87, navy), box(204, 128, 14, 55, navy), box(70, 154, 140, 14, blue, 2), box(76, 130, 128, 26, cream, 8), box(80, 114, 40, 18, amber, 9), box(124, 122, 82, 34, teal, 10), box(124, 122, 16, 34, dark), sparkle(136, 58), sparkle(174, 78)],
  faucet: [box(70, 64, 16, 48, navy), line('M86 88h56a24 24 0 0 1 24 24', blue, 20), box(152, 110, 28, 12, navy, 4), box(112, 62, 10, 18, sky, 2), box(98, 54, 38, 10, orange, 5), shape('M166 130c14 18 8 26 0 26s-14-8 0-26z', teal), line('M104 169h82', orange, 12), line('M80 159h10a10 10 0 1 1 0 20H80', orange, 8)],
  laundry: [line('M140 66v-8a9 9 0 1 0-9-9M100 86l40-20 40 20', dark, 4), shape('M118 76q22 18 44 0l26 10 20 32-22 12-8-12v58h-76v-58l-8 12-22-12 20-32z', blue), shape('M118 76l22 14-12 14-16-24zM162 76l-22 14 12 14 16-24z', cream), dot(140, 116, 3, cream), dot(140, 136, 3, cream), dot(140, 156, 3, cream), box(152, 116, 18, 16, amber, 3)],
  parcel: [carton(84, 92, 112, 91), box(96, 148, 42, 24, cream, 3), line('M103 156h26M103 164h16', blue, 3), line('M176 170v-20l-7 7m7-7 7 7', orange, 4), shape('M140 80c-26-26-14-44 0-44s26 18 0 44z', orange), dot(140, 52, 6, cream)],
  truck: [box(62, 88, 102, 78, teal, 8), shape('M168 110h26l24 28v28h-50z', blue), shape('M176 118h14l16 20h-30z', cream), carton(94, 108, 38, 32), box(210, 148, 8, 8, amber, 2), wheel(94), wheel(188)],
  boxes: [carton(72, 126, 70, 57), carton(146, 138, 62, 45, sky), carton(88, 78, 54, 45, orange), box(156, 104, 10, 32, dark, 2), box(168, 110, 10, 26, blue, 2), box(180, 100, 12, 36, teal, 2), box(82, 160, 26, 14, cream, 2)],
  fruit: [dot(132, 100, 24, leaf), dot(102, 116, 22, orange), dot(172, 112, 24, amber), dot(140, 122, 20, orange), shape('M172 88q2-18 20-16-2 16-20 16zM102 94q-2-14-16-13 2 13 16 13z', dark), box(72, 126, 136, 57, blue), line('M78 145h124M78 164h124', navy, 3), box(120, 142, 40, 24, cream, 4)],
  towels: [blue, cream, orange, teal].flatMap((fill, level) => [box(78 + level * 5, 157 - level * 27, 124 - level * 10, 26, fill, 13), line(`M${94 + level * 5} ${170 - level * 27}h${70 - level * 8}`, level === 1 ? sky : cream, 3)]),
  bulb: [line('M140 14v52', dark, 4), dot(140, 116, 20, amber), shape('M88 114a52 46 0 0 1 104 0z', blue), box(128, 58, 24, 14, navy, 4), box(82, 110, 116, 8, navy, 4), line('M140 148v18M112 140l-12 14M168 140l12 14', amber)],
  plant: [line('M140 136V78', dark, 4), shape('M140 116q-40 2-44-36 38-2 44 36zM140 84q-22-22 0-46 22 24 0 46z', leaf), shape('M140 120q42 0 46-38-40 0-46 38z', dark), shape('M112 138h56l-8 45h-40z', orange), box(106, 130, 68, 14, amber)],
  car: [box(126, 88, 28, 12, orange, 4), shape('M88 134l16-30a10 10 0 0 1 8-5h56a10 10 0 0 1 8 5l16 30z', amber), box(62, 130, 156, 38, amber, 14), shape('M102 130l11-22h23v22zM144 130v-22h23l11 22z', cream), box(206, 140, 12, 8, cream, 4), wheel(98), wheel(182)],
  paint: [box(86, 56, 88, 30, teal, 8), line('M176 70h14v30h-58v18', navy), box(124, 116, 16, 50, orange), box(160, 134, 52, 49, sky), box(156, 128, 60, 10, navy, 4), box(160, 150, 52, 18, cream, 0), box(72, 174, 70, 9, teal, 4)],
  pet: [line('M168 174q38 2 32-40', orange, 12), shape('M102 183q-2-66 36-66t36 66z', orange), shape('M106 84V52l26 16h12l26-16v32z', orange), box(102, 66, 72, 58, orange, 28), shape('M122 183q0-40 16-40t16 40z', cream), box(116, 120, 44, 7, dark, 3), dot(138, 132, 6, amber), dot(124, 92, 4, '#2f3433'), dot(152, 92, 4, '#2f3433'), shape('M133 101h10l-5 7z', cream)],
  filter: [box(76, 70, 128, 20, navy), ...[84, 124, 164].flatMap((x) => [box(x, 88, 32, 95, cream, 12), box(x, 120, 32, 28, x === 124 ? amber : teal, 0)]), shape('M140 30c16 22 9 30 0 30s-16-8 0-30z', blue)],
}

/**
 * Follows the keys of `drawings`, so a new entry there gets its type, its paths and its pictures
 * without further changes. Add it at the end: the position picks the background, and an entry in
 * between would recolour those after it.
 */
export type Drawing = keyof typeof drawings

/**
 * Chosen by a drawing's position, in turn, so neighbours in `drawings` differ in colour.
 */
export const grounds = [
  { fill: '#e1f4f0', arch: teal },
  { fill: '#e9f1fa', arch: blue },
  { fill: '#fff1d6', arch: amber },
] as const

/**
 * The arch is a half circle with a radius of 92 on straight sides, from x = 48 to 232, and its top
 * is at 104 - 92 = 12. It comes first in the markup so that the object is painted over it. The
 * parts are joined by hand, as an array in a template string would bring commas into the markup.
 */
const stage = (drawing: Drawing, arch: string) =>
  `<path d="M48 184V104a92 92 0 0 1 184 0v80z" fill="${arch}" fill-opacity=".24"/>${drawings[drawing].join('')}`

/**
 * The content is scaled first and moved afterwards, so `x` and `y` are in units of the surrounding
 * picture. A point at 140 with `x` 41 and scale 1.1 ends up at 195.
 */
export const placed = (content: string, x: number, y: number, scale = 1) =>
  `<g transform="translate(${x} ${y}) scale(${scale})">${content}</g>`

/** View 0 is a square thumbnail; the others are wide, with room for a navbar at the top. */
function draw(drawing: Drawing, view: number, order: number) {
  // Views 0 and 1 share a background and view 2 takes the next one. For `aircon`, at position 2,
  // that is the amber one twice and then index 3 % 3 = 0, the teal one. The remainder is always a
  // valid index, so the fallback only satisfies the type checker.
  const { fill, arch } = grounds[(order + Math.max(view - 1, 0)) % grounds.length] ?? grounds[0]
  const ground = box(0, 0, 390, 280, fill, 0)
  // Moving the stage by -30 brings its middle from 140 to 110, half of the thumbnail's width. The
  // ground line lies inside the same group, so it moves along with the object.
  if (view === 0)
    return picture(220, 220, ground + placed(stage(drawing, arch) + line('M42 184h196', dark, 4), -30, 12))
  // The plant stands on the right in view 1 and on the left in view 2, with its middle at 338 or
  // 52. The sparkle takes the other of these two places. At half size the pot ends at 160 + 91.5 =
  // 251.5, right on the ground line at 253.
  const plant = placed(drawings.plant.join(''), view === 1 ? 268 : -18, 160, 0.5)
  // The stage comes last and so covers the plant where they overlap. Its offsets go with the
  // scale: 140 × 1.1 + 41 = 195 is the middle of the picture, and 184 × 1.1 + 50 = 252.4 meets the
  // ground line. Change the scale and both must be worked out again.
  const room = plant + sparkle(view === 1 ? 52 : 338, 130) + placed(stage(drawing, arch), 41, 50, 1.1)
  return picture(390, 280, ground + room + line('M20 253h350', dark, 4))
}

function drawBanner(drawing: Drawing, order: number) {
  // The same choice as for the thumbnail, so a service keeps its colour in both.
  const { fill, arch } = grounds[order % grounds.length] ?? grounds[0]
  // The pot ends at 183 × 0.3 + 43 = 97.9, to stand on the banner's ground line at 98.
  const sides = placed(drawings.plant.join(''), 20, 43, 0.3) + sparkle(104, 26)
  // Half size puts the stage's ground at 184 × 0.5 + 6 = 98 and its middle at 190, right of the
  // plant.
  const scene = sides + placed(stage(drawing, arch), 120, 6, 0.5) + line('M20 98h240', dark, 2)
  return picture(280, 110, box(0, 0, 280, 110, fill, 0) + scene)
}

/** The path on the file host. */
export const picturePath = (drawing: Drawing, view: 0 | 1 | 2 | 'banner' = 0) => `/services/${drawing}-${view}.jpg`

/**
 * Four files per drawing, such as `/services/cleaning-0.jpg` to `-2` and `-banner`. The keys come
 * from `picturePath`, which callers use as well, so a path and its file can't drift apart.
 */
export const servicePictures = Object.fromEntries(
  (Object.keys(drawings) as Drawing[]).flatMap((drawing, order): [string, StoredFile][] => [
    ...([0, 1, 2] as const).map((view): [string, StoredFile] => [
      picturePath(drawing, view),
      draw(drawing, view, order),
    ]),
    [picturePath(drawing, 'banner'), drawBanner(drawing, order)],
  ]),
)
