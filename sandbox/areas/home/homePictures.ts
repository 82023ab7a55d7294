/*
 * Builds a table of stored pictures once, when the module loads, keyed by the path each is served
 * under. A subject's list of shapes goes through scene, which sets it on a coloured ground with an
 * arch and a floor line, and each kind picks the size, the position and the scale. Subjects with
 * an entry in posters also get a picture with two lines of words. The table and its callers build
 * paths with the same function, so the two can't drift apart.
 */
import { picture, type StoredFile } from '../../files.ts'
import { box, dot, drawings, grounds, line, placed, shape, sparkle } from '../../world/servicePictures.ts'

const [teal, dark, leaf] = ['#15beae', '#0a746b', '#46b49a']
const [blue, navy, sky] = ['#3876c0', '#2a5f9e', '#8fb6e2']
const [orange, amber, cream] = ['#ff773d', '#fcbb5d', '#faf9f0']

/**
 * The point x, y is the top left of a 16 by 20 window: the path starts at the bottom left, rises
 * 12, and the arc of radius 8 takes up the last 8.
 */
const archWindow = (x: number, y: number, fill: string) => shape(`M${x} ${y + 20}v-12a8 8 0 0 1 16 0v12z`, fill)

/** More objects for the stage of the services' drawings. */
// prettier-ignore
const objects = {
  ...drawings,
  building: [box(122, 52, 76, 131, teal), archWindow(136, 66, cream), archWindow(168, 66, amber), archWindow(136, 98, amber), archWindow(168, 98, cream), archWindow(168, 130, cream), shape('M76 183v-52l38-32 38 32v52z', blue), archWindow(106, 130, amber), box(104, 160, 20, 23, navy, 2)],
  lantern: [line('M140 14v40', dark, 4), box(122, 52, 36, 12, amber, 3), box(94, 62, 92, 76, orange, 38), line('M128 66q-16 34 0 68M152 66q16 34 0 68', amber, 3), box(122, 136, 36, 12, amber, 3), line('M132 152v18M140 152v24M148 152v18', orange, 3), sparkle(74, 110), sparkle(206, 84)],
  gift: [box(96, 112, 88, 71, blue), box(88, 94, 104, 24, sky), box(132, 94, 16, 89, amber, 0), shape('M140 94c-36 0-30-36-10-24zM140 94c36 0 30-36 10-24z', orange), sparkle(196, 58)],
  locker: [box(84, 62, 112, 121, navy), ...[0, 1, 2].flatMap((row) => [0, 1].flatMap((column) => [box(92 + column * 50, 70 + row * 37, 46, 32, row === 1 && column ? amber : sky, 4), dot(129 + column * 50, 86 + row * 37, 3, cream)]))],
  books: [box(82, 88, 26, 95, blue), box(112, 72, 30, 111, orange), box(146, 96, 22, 87, teal), shape('M172 104l18-5 22 79-18 5z', amber), box(118, 88, 18, 8, cream, 2), box(88, 102, 14, 8, cream, 2), sparkle(176, 50)],
  umbrella: [line('M140 108v58a12 12 0 0 1-24 0', navy, 6), shape('M76 112a64 60 0 0 1 128 0z', blue), shape('M118 112q0-44 22-60 22 16 22 60z', sky), line('M84 134l-5 14M196 132l-5 14M174 152l-5 14', teal)],
  sun: [dot(140, 116, 38, orange), line('M140 52v12M140 168v10M76 116h12M192 116h12M95 71l9 9M185 71l-9 9M95 161l9-9M185 161l-9-9', amber, 8)],
  tree: [line('M140 183v-60', dark, 8), dot(140, 92, 40, leaf), dot(108, 118, 24, leaf), dot(172, 118, 24, leaf), dot(126, 84, 6, orange), dot(158, 104, 6, amber), dot(112, 120, 6, amber)],
}

/**
 * Takes in the names spread from drawings as well. A name that is in both gets the shapes given
 * here.
 */
export type Subject = keyof typeof objects

/**
 * The order counts, since scene picks a ground by position. A name added in the middle shifts the
 * colours of those after it.
 */
const subjects = Object.keys(objects) as Subject[]

/** Each subject keeps its ground colour in all its pictures. */
function scene(subject: Subject, width: number, height: number, centre: number, scale: number, extra = '') {
  // Positions wrap around the list of grounds: with four of them, the subject at index 9 would get
  // ground 1.
  const { fill, arch } = grounds[subjects.indexOf(subject) % grounds.length] ?? grounds[0]
  const stage = `<path d="M48 184V104a92 92 0 0 1 184 0v80z" fill="${arch}" fill-opacity=".24"/>`
  // Later shapes cover earlier ones, so the arch lies behind the object and the floor line runs
  // over its foot.
  const content = stage + objects[subject].join('') + line('M34 184h212', dark, 3)
  // Moves the point 140, 98 of the drawing to the wanted centre and to half the height. For a
  // backdrop, 268 - 140 × 0.6 = 184 and 65 - 98 × 0.6 = 6.2.
  const drawn = placed(content, centre - 140 * scale, height / 2 - 98 * scale, scale)
  // The extra markup isn't scaled with the drawing: it uses the picture's own coordinates and lies
  // on top.
  return picture(width, height, box(0, 0, width, height, fill, 0) + drawn + extra)
}

const kinds = {
  card: (subject: Subject) => scene(subject, 280, 210, 140, 1),
  // The two sparkles are scaled on their own, so the one at 70, 50 lands on 59.5, 42.5.
  wide: (subject: Subject) =>
    scene(subject, 343, 150, 171, 0.72, placed(sparkle(70, 50) + sparkle(330, 80), 0, 0, 0.85)),
  /** With calm space at the left, for the app's text. */
  backdrop: (subject: Subject) => scene(subject, 343, 130, 268, 0.6),
  strip: (subject: Subject) => scene(subject, 358, 88, 300, 0.42),
  // Leaves out scene, so there is no arch or floor line, and icons share the first ground whatever
  // their subject. The shift of -38 centres the object: 140 × 0.9 - 38 = 88, half of 176.
  icon: (subject: Subject) =>
    picture(176, 190, box(0, 0, 176, 190, grounds[0].fill, 0) + placed(objects[subject].join(''), -38, -6, 0.9)),
}

export type PictureKind = keyof typeof kinds

/**
 * The y is that of the baseline, not of the top. Words go into the markup as they are, so they
 * must not hold a bare & or <.
 */
const text = (words: string, x: number, y: number, style: string) =>
  `<text x="${x}" y="${y}" ${style} font-family="system-ui, 'PingFang TC', 'Noto Sans TC', 'Noto Sans CJK TC', sans-serif">${words}</text>`

/** Banners bring their words with them, as those of a real campaign do. */
export const posters = {
  cleaning: ['年前大掃除', '居家清潔首次八折'],
  aircon: ['冷氣洗一洗', '兩台以上，每台現折 $200'],
  laundry: ['衣服交給管理室', '洗衣收送，三天送回'],
  fruit: ['當季水果箱', '產地直送，週五到社區'],
  lantern: ['週末社區市集', '鄰居的手作與家常菜'],
  gift: ['邀請家人加入', '一起收包裹、看公告'],
  towels: ['換季居家選物', '純棉毛巾，第二組半價'],
  pet: ['毛孩不孤單', '到府陪伴 $450 起'],
  plant: ['陽台綠一點', '住戶最愛的居家好物'],
} satisfies Partial<Record<Subject, [title: string, line: string]>>

/**
 * Just the subjects that have words, because satisfies checks the keys without widening them. That
 * lets drawPoster read its pair with no check for undefined.
 */
export type Poster = keyof typeof posters

/**
 * The arch reaches left to 262 - 92 × 0.6, about 207, which bounds the room for words that start
 * at 20.
 */
function drawPoster(subject: Poster) {
  const [title, words] = posters[subject]
  const lines =
    text(title, 20, 58, 'font-size="22" font-weight="600" fill="#2f3433"') +
    text(words, 20, 84, 'font-size="13" fill="#636363"')
  return scene(subject, 343, 130, 262, 0.6, lines)
}

/**
 * A lantern card is at /home/lantern-card.jpg. The type accepts a poster of any subject, but only
 * the keys of posters have such a file.
 */
export const homePicturePath = (subject: Subject, kind: PictureKind | 'poster') => `/home/${subject}-${kind}.jpg`

export const homePictures: Record<string, StoredFile> = Object.fromEntries([
  ...subjects.flatMap((subject) =>
    (Object.keys(kinds) as PictureKind[]).map(
      (kind) => [homePicturePath(subject, kind), kinds[kind](subject)] as const,
    ),
  ),
  ...(Object.keys(posters) as Poster[]).map(
    (poster) => [homePicturePath(poster, 'poster'), drawPoster(poster)] as const,
  ),
  [
    '/home/weather-station.png',
    picture(96, 32, dot(14, 16, 10, sky) + text('氣象站', 30, 23, `font-size="20" fill="${navy}"`)),
  ] as const,
])
