import { encodePicture, type Size } from '@/base/pictures'

const defaultQualityMap = [0.45, 0.5, 0.55, 0.6, 0.675] as const
const topQuality = defaultQualityMap.length - 1

interface SizeOptions {
  /** How much a long, narrow picture raises the limit. */
  k?: number
  /** The largest factor by which it can be raised. */
  flatMax?: number
  /** The limits in pixels at the lowest and the highest quality. */
  minCap?: number
  maxCap?: number
}

interface CompressOptions {
  /** From 0 to 4. */
  quality?: number
  qualityMap?: Partial<Record<number, number>>
  computeOptions?: SizeOptions
  /** "auto" keeps the picture's type. */
  mimeType?: string
  /** Prefers WebP, where the web view can encode it. */
  isWebp?: boolean
}

const clamp = (value: number, min: number, max: number) => Math.min(Math.max(value, min), max)

/** The picture's size with its longer side limited by the quality. A small picture is never enlarged. */
export function limitedSize(
  { width, height }: Size,
  quality: number,
  { k = 0.9, flatMax = 3, minCap = 800, maxCap = 1920 }: SizeOptions = {},
): Size {
  const longer = Math.max(width, height)
  const level = quality / topQuality
  const base = minCap + (maxCap - minCap) * level
  const boost = clamp(1 + k * Math.log2(longer / Math.min(width, height)), 1, flatMax)
  const limit = Math.round(clamp(base * (1 + (boost - 1) * level ** 2), minCap, maxCap))
  const scaled = (side: number) => Math.max(1, Math.round(side * Math.min(1, limit / longer)))
  return { width: scaled(width), height: scaled(height) }
}

/** The encoder's quality. iOS writes larger files at the same value, so it gets a lower one. */
export const qualityFactor = (
  quality: number,
  userAgent: string,
  qualityMap: CompressOptions['qualityMap'] = defaultQualityMap,
) => (qualityMap[quality] ?? defaultQualityMap[2]) * (/iPhone|iPad|iPod/i.test(userAgent) ? 0.75 : 1)

let canEncodeWebp: boolean | undefined
const supportsWebp = () =>
  (canEncodeWebp ??= document.createElement('canvas').toDataURL('image/webp').startsWith('data:image/webp'))

/** Scales a picture down and encodes it again. Rejects if it can't be read. */
export function compressImageByQuality(picture: Blob, options: CompressOptions = {}) {
  const { qualityMap, computeOptions, mimeType = 'auto', isWebp } = options
  const quality = clamp(options.quality ?? 2, 0, topQuality)
  const askedType = mimeType === 'auto' ? picture.type : mimeType
  return encodePicture(picture, {
    type: isWebp && supportsWebp() ? 'image/webp' : askedType,
    quality: qualityFactor(quality, navigator.userAgent, qualityMap),
    sizeFor: (size) => limitedSize(size, quality, computeOptions),
  })
}
