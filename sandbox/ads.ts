/*
 * Holds small ads as words, a background and a piece of SVG, and draws them at any size as a
 * picture inside a data address, so no image files are needed. The route picks the next entry of
 * the network's list by a counter and has it drawn for the size in the query. The app's own ads
 * are kept apart from that list and are exported with the drawing function.
 */
import type { Route } from './endpoint.ts'

export const colours = { teal: '#e1f4f0', blue: '#e9f1fa', amber: '#fff1d6' }

/**
 * The texts go into SVG markup as they stand, so they have to be valid there: no bare `<` or `&`.
 */
export interface Poster {
  title: string
  line: string
  ground: string
  /** Stands on the lower edge of a square of 100. */
  drawing: string
}

/** The app's own ads. */
export const ads: Poster[] = [
  {
    title: '居家清潔，首次八折',
    line: '兩人到府，四小時整理好',
    ground: colours.teal,
    drawing: `<path d="M26 46h48l-6 42a5 5 0 0 1-5 4H37a5 5 0 0 1-5-4z" fill="#3876c0"/>
      <rect x="22" y="40" width="56" height="9" rx="4" fill="#8fb6e2"/>
      <path d="M33 40a9 9 0 0 1 10-11 10 10 0 0 1 17 0 9 9 0 0 1 8 11z" fill="#faf9f0"/>`,
  },
  {
    title: '冷氣洗一洗，夏天更省電',
    line: '分離式一台 $2,200 起',
    ground: colours.blue,
    drawing: `<rect x="14" y="30" width="72" height="30" rx="6" fill="#faf9f0"/>
      <path d="M14 50h72v4a6 6 0 0 1-6 6H20a6 6 0 0 1-6-6z" fill="#8fb6e2"/><circle cx="78" cy="39" r="3" fill="#15beae"/>
      <path d="M32 68c5 6-5 10 0 16M50 68c5 6-5 10 0 16M68 68c5 6-5 10 0 16" stroke="#3876c0" stroke-width="4" fill="none"/>`,
  },
  {
    title: '衣服交給管理室就好',
    line: '洗衣收送，三天後送回',
    ground: colours.amber,
    drawing: `<path d="M35 30l-21 14 9 14 10-6v36h34V52l10 6 9-14-21-14a15 11 0 0 1-30 0z" fill="#ff773d"/>
      <path d="M33 70h34" stroke="#fcbb5d" stroke-width="6"/>`,
  },
]

/** Those of other companies. */
const networkAds: Poster[] = [
  {
    title: '週末騎河濱',
    line: '親子單車，第二小時免費',
    ground: colours.blue,
    drawing: `<g fill="none" stroke-width="5"><circle cx="27" cy="66" r="16" stroke="#3876c0"/>
      <circle cx="73" cy="66" r="16" stroke="#3876c0"/>
      <path d="M27 66l14-26h22l10 26M41 40l10 26h-24M51 66l14-30M36 40h10M60 34h12" stroke="#ff773d"/></g>`,
  },
  {
    title: '把陽台種成花園',
    line: '香草盆栽三盆 $299',
    ground: colours.teal,
    drawing: `<path d="M50 56V24M50 44c-14 2-20-6-20-14 12 0 20 4 20 14zM50 36c12 0 18-8 18-16-12 0-18 6-18 16z"
        fill="#15beae" stroke="#0b6f66" stroke-width="3"/>
      <path d="M30 54h40l-6 30H36z" fill="#ff773d"/><rect x="26" y="50" width="48" height="9" rx="3" fill="#fcbb5d"/>`,
  },
]

/** The address of a picture with a line of words, or two where it is high. */
export function draw({ title, line, ground, drawing }: Poster, width: number, height: number) {
  // A low banner has room for the title only: at 320x50 the second line is left out, at 300x250
  // both are drawn.
  const words =
    height < 80
      ? `<text x="36" y="31" font-size="16" font-weight="600">${title}</text>`
      : `<text x="16" y="42" font-size="18" font-weight="600">${title}</text><text x="16" y="68" font-size="14">${line}</text>`
  // The drawing's square of 100 is scaled to the full height and ends 8 from the right edge. At
  // 320x50 it is halved and moved by 320 - 50 - 8 = 262, so it covers 262 to 312. The move stands
  // before the scale, or it would be halved too.
  const picture = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">
    <rect width="100%" height="100%" fill="${ground}"/>
    <g transform="translate(${width - height - 8}) scale(${height / 100})">${drawing}</g>
    <g fill="#2f3433" font-family="system-ui, 'PingFang TC', 'Noto Sans TC', 'Noto Sans CJK TC', sans-serif">${words}</g>
  </svg>`
  // Encoding is needed because the `#` of a colour would otherwise end the address and start a
  // fragment.
  return `data:image/svg+xml,${encodeURIComponent(picture)}`
}

/**
 * Lives in the module and not in a world, so calls for different units and sizes advance the same
 * counter.
 */
let asked = 0

/** The ad network: the next ad each time, drawn for the size of its place. */
export const adRoute: Route = {
  method: 'GET',
  path: '/ads/{unit}',
  bare: true,
  query: {
    size: 'text',
    app: 'text?',
    env: 'text?',
    platform: 'text?',
    app_version: 'text?',
    content_type: 'text?',
  },
  answer({ text }) {
    // `320x50` becomes 320 and 50. The defaults stand in for a part that is missing: `320` alone
    // gives a height of 0.
    const [width = 0, height = 0] = text('size').split('x').map(Number)
    // With two ads in the list, successive calls get the first, the second, then the first again.
    const ad = networkAds[asked++ % networkAds.length]
    if (!ad) return null
    return {
      text: `${ad.title}。${ad.line}`,
      picture: draw(ad, width, height),
      address: '/hosts/storefront/home/',
    }
  },
}

/** The stored record that keeps the ad popup from covering the home page in samples and journeys. */
export const adPopupClosed = { hideExpirationDate: '2999/01/01', closeAdIds: [] }
