import { encodePicture, type Size } from '@/base/pictures'

const longestSide = 800

/** A small picture is never enlarged. */
export function limitedSize({ width, height }: Size): Size {
  const scale = Math.min(1, longestSide / Math.max(width, height))
  return { width: Math.max(1, Math.round(width * scale)), height: Math.max(1, Math.round(height * scale)) }
}

/** Scales a picture down and encodes it again. Rejects if it can't be read. */
export const compressImage = (picture: Blob) =>
  encodePicture(picture, {
    type: picture.type,
    quality: /iPhone|iPad|iPod/i.test(navigator.userAgent) ? 0.3375 : 0.45, // iOS writes larger files at the same value
    sizeFor: limitedSize,
  })
