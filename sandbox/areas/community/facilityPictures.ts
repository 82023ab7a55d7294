/*
 * Draws the facility photos as vector scenes and maps each one's path to its finished picture. The
 * names in `drawings` are the source of the Drawing type, the paths and the pictures, so a new
 * scene needs only a new entry there.
 */
import { picture } from '../../files.ts'
import { box, dot, grounds, line, placed, shape, sparkle } from '../../world/servicePictures.ts'

const [teal, dark, leaf] = ['#15beae', '#0a746b', '#46b49a']
const [blue, navy, sky] = ['#3876c0', '#2a5f9e', '#8fb6e2']
const [orange, amber, cream] = ['#ff773d', '#fcbb5d', '#faf9f0']

// prettier-ignore
const drawings = {
  dumbbell: [line('M76 146h128', dark, 10), box(84, 110, 20, 73, blue), box(176, 110, 20, 73, blue), box(68, 124, 16, 45, navy), box(196, 124, 16, 45, navy), box(120, 138, 40, 16, orange), sparkle(140, 70)],
  microphone: [line('M140 130v50M118 181h44', dark, 6), line('M112 100a28 30 0 0 0 56 0', navy, 6), box(122, 52, 36, 66, blue, 18), line('M124 78h32M124 90h32', sky, 4), line('M200 96V66l16 5', orange, 4), dot(193, 97, 8, orange), sparkle(78, 84)],
  sofa: [box(76, 110, 128, 50, orange, 16), box(84, 140, 112, 18, amber), box(62, 132, 24, 40, blue, 10), box(194, 132, 24, 40, blue, 10), box(70, 156, 140, 16, blue), line('M82 174v8M198 174v8', dark, 6), line('M140 14v36', dark, 3), dot(140, 64, 16, amber)],
  screen: [box(72, 66, 136, 86, navy, 8), box(80, 74, 120, 70, sky, 4), shape('M128 92l32 17-32 17z', cream), line('M140 154v26M112 181h56', dark, 6), box(204, 152, 22, 31, orange, 3), dot(210, 149, 7, amber), dot(221, 149, 7, amber)],
  pool: [box(62, 136, 156, 47, blue, 8), line('M74 158q11-10 22 0t22 0t22 0t22 0t22 0t22 0', sky, 4), line('M160 150V96a12 12 0 0 1 24 0M184 150v-40a12 12 0 0 1 24 0M160 116h24M160 132h24', dark, 4), dot(104, 122, 20, orange), dot(104, 122, 9, cream), dot(112, 62, 16, amber)],
  dinner: [box(64, 134, 152, 14, blue), line('M86 150v31M194 150v31', navy, 8), shape('M104 128a36 36 0 0 1 72 0z', amber), dot(140, 88, 6, orange), box(98, 126, 84, 8, orange, 4), box(190, 106, 14, 28, teal, 4), line('M126 70q-6-10 0-20M154 70q-6-10 0-20', leaf, 4)],
  dice: [box(78, 117, 66, 66, blue, 14), dot(96, 135, 6, cream), dot(111, 150, 6, cream), dot(126, 165, 6, cream), shape('M156 183l12-62h20l12 62z', orange), dot(178, 106, 19, orange), sparkle(124, 66)],
}

/**
 * Derived from the keys, so a facility that names a missing drawing fails the type check.
 */
export type Drawing = keyof typeof drawings

/**
 * Used for the keys below and for the addresses in the facility list, which keeps the two in step.
 */
export const photoPath = (drawing: string) => `/facilities/${drawing}.jpg`

export const facilityPhotos = Object.fromEntries(
  Object.entries(drawings).map(([name, shapes], index) => {
    // The remainder starts the grounds over once they run out: with three grounds, the fourth
    // drawing would get the first again.
    const { fill, arch } = grounds[index % grounds.length] ?? grounds[0]
    // An arch from x 48 to 232, centred on 140, standing on the same height of 184 as the ground
    // line below.
    const stage = `<path d="M48 184V104a92 92 0 0 1 184 0v80z" fill="${arch}" fill-opacity=".24"/>`
    // Later shapes cover earlier ones: the arch lies behind the drawing, and the ground line goes
    // over its feet.
    const scene = placed(stage + shapes.join('') + line('M20 184h240', dark, 4), 50, 20)
    return [photoPath(name), picture(380, 240, box(0, 0, 380, 240, fill, 0) + scene)]
  }),
)
