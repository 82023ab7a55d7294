/*
 * Answers GET requests for stylesheets and pictures from a map that is filled once, when the
 * module loads. The map joins drawn pictures for the builders and card templates with the files
 * that areas bring; for a path that occurs twice the later entry wins, so an area can replace a
 * drawn file. Paths missing there are looked up in the world's uploads. The host has no routes and
 * does its work in `take`.
 */
import type { Host } from '../endpoint.ts'
import { picture, type StoredFile } from '../files.ts'
import { areas } from '../loadAreas.ts'
import { cardTemplates } from '../world/cards.ts'
import { builderIds } from '../world/communities.ts'

const wood = '#8a4a26'
const light = '#f8eae0'

/** A rice plant under a roof, on a square of 100. */
const logo = (x: number, y: number, size: number) => `<g transform="translate(${x} ${y}) scale(${size / 100})">
  <path d="M8 46L50 12l42 34" fill="none" stroke="${wood}" stroke-width="9" stroke-linecap="round" stroke-linejoin="round"/>
  <path d="M50 90V48" stroke="#46b49a" stroke-width="6" stroke-linecap="round"/>
  <path d="M50 88C26 88 20 70 20 60c20 0 30 12 30 28zM50 76c0-16 10-28 30-28 0 12-6 28-30 28z" fill="#46b49a"/>
  <circle cx="50" cy="42" r="6" fill="#fcbb5d"/></g>`

/**
 * x and y mark the start of the text's baseline, not its top corner. The text goes into the markup
 * unescaped, so it must not contain < or &.
 */
const words = (text: string, x: number, y: number, size: number, fill = wood) =>
  `<text x="${x}" y="${y}" fill="${fill}" font-size="${size}" font-weight="600"
    font-family="system-ui, 'PingFang TC', 'Noto Sans TC', 'Noto Sans CJK TC', sans-serif">${text}</text>`
const name = '禾森建設'

const hills = `<path d="M0 700q100-70 210-30t180-50v224H0z" fill="#46b49a" fill-opacity=".16"/>
  <path d="M0 770q120-60 240-20t150-10v104H0z" fill="${wood}" fill-opacity=".12"/>`
const ground = `<rect width="390" height="844" fill="${light}"/>${hills}`

const styleSheet = `html.md {
  --dv-primary: ${wood};
  --dv-primary-rgb: 138, 74, 38;
  --dv-press: #6f3a1d;
  --dv-on-primary: #fff;
  --dv-tint: ${light};
  --dv-on-tint: #7d421f;
}`

/**
 * The face shows the first character of the card's name in white on a disc of the card's ink.
 */
const cardFace = ({ card_name, ink }: (typeof cardTemplates)[number]) =>
  picture(166, 104, `<circle cx="83" cy="52" r="30" fill="${ink}"/>${words(card_name.slice(0, 1), 69, 62, 28, '#fff')}`)

/**
 * One picture serves under two names below. The logo is 48 wide at scale 0.48, and the name starts
 * at 58, which leaves a gap of 10.
 */
const sign = picture(160, 48, logo(0, 0, 48) + words(name, 58, 32, 22))

/** One builder's look, and the faces of member cards. The pictures are drawn here, whatever their names end with. */
const files = new Map<string, StoredFile>([
  ...builderIds.map(
    (id) => [`/Builder/Production/${id}/css/_variable.css`, { type: 'text/css', body: styleSheet }] as const,
  ),
  ...Object.entries({
    'builderSplash.webp': picture(390, 844, ground + logo(125, 290, 140) + words(name, 135, 490, 30)),
    'background.webp': picture(390, 844, ground),
    'banner.webp': picture(
      343,
      130,
      `<rect width="343" height="130" fill="${light}"/>${logo(225, 15, 100)}${words(name, 20, 72, 24)}`,
    ),
    'barcodeLogo.webp': sign,
    'indexLogo.webp': sign,
    'serialOpenBg.webp': picture(390, 844, ground),
    'serialOpenLogo.webp': picture(100, 100, logo(0, 0, 100)),
  }).flatMap(([picture, file]) => builderIds.map((id) => [`/Builder/Production/${id}/img/${picture}`, file] as const)),
  ...cardTemplates.map((template) => [`/QNP/familyCard/${template.card_id}.png`, cardFace(template)] as const),
  ...areas.flatMap(({ files = {} }) => Object.entries(files).map(([path, file]) => [encodeURI(path), file] as const)),
])

export const fileHost: Host = {
  base: '',
  routes: [],
  // Returning false leaves the request unanswered here, with nothing written to the response.
  take({ world }, address, { method }, response) {
    // The query is dropped before the lookup, so /a.png?v=2 finds /a.png. The path stays
    // percent-encoded, which is why the areas' paths are stored through encodeURI.
    const path = address.replace(/\?.*/, '')
    const file = files.get(path) ?? world.uploads.get(path)
    if (!file || method !== 'GET') return false
    // Files share the app's origin, so an uploaded page or SVG must not run scripts.
    const headers = { 'content-type': file.type, 'content-security-policy': "script-src 'none'" }
    response.writeHead(200, headers).end(file.body)
    return true
  },
}
