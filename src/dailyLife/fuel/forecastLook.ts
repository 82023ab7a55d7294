import type { Trend } from './fuelRules'
import { mix, progress } from './tween'

/** Top and bottom of three gradients: the wave, the header and the page below it. */
const colours: Record<Trend, number[]> = {
  notAdjusted: [0x999999, 0xaaaaaa, 0x999999, 0x636363, 0xaaaaaa, 0xffffff],
  increase: [0xff773d, 0xffa078, 0xff773d, 0xb6613d, 0xffa178, 0xffffff],
  reduction: [0x56b29c, 0x91cdbf, 0x56b29c, 0x00a29d, 0x91cdbf, 0xffffff],
}
const colourNames = ['svg1', 'svg2', 'bgTop1', 'bgTop2', 'bgBottom1', 'bgBottom2']

/** The height, then the points of a path that is 375 wide: its start, three cubic curves and three lines. */
const waves: Record<Trend, string> = {
  notAdjusted:
    '93 0,42.2 11.7,52.4 49,60.4 111.9,66.1 168.7,71.4 222.3,65.9 280,57.5 318.4,51.9 350.1,48.8 375,48.5 375,90.5 0.1,90.5 0,42.2',
  increase: '85 0,85 23.5,65 67.2,55 131,55 187,55 231,77 287,60 324.3,48.7 353.7,28.7 375,0 375,85 0.1,85 0,85',
  reduction: '97 0,0 0,40 31,65.7 93,77 150.7,87.5 213.6,55 273,55 312.6,55 346.6,68.8 375,96.3 375,96 0.1,96 0,0',
}

const phase = 1500

/** Red, green and blue of the six colours, as one list. */
export const channelsOf = (trend: Trend) => colours[trend].flatMap((rgb) => [rgb >> 16, (rgb >> 8) & 255, rgb & 255])

export const channelsAt = (elapsed: number, from: number[], trend: Trend) =>
  mix(from, channelsOf(trend), progress(elapsed, { duration: phase }))

export const colourVariables = (channels: number[]) =>
  Object.fromEntries(
    colourNames.map((name, index) => [
      `--${name}`,
      `rgb(${channels
        .slice(index * 3, index * 3 + 3)
        .map(Math.round)
        .join()})`,
    ]),
  )

const numbersOf = (trend: Trend) => waves[trend].split(/[ ,]/).map(Number)

/** The wave swings to a contrasting shape and back. */
export function waveAt(elapsed: number, trend: Trend) {
  const contrast = trend === 'notAdjusted' ? 'increase' : 'notAdjusted'
  const swing = progress(elapsed, { duration: phase }) - progress(elapsed, { duration: phase, delay: phase })
  const [height = 0, ...points] = mix(numbersOf(trend), numbersOf(contrast), swing)
  const part = (start: number, end?: number) => points.slice(start, end).join(' ')
  return { height, path: `M${part(0, 2)}C${part(2, 20)}L${part(20)}Z` }
}
