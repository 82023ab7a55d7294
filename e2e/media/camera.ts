import type { Page } from '@playwright/test'
import { encode } from 'uqr'

/** Replaces the camera with a canvas. The returned function shows it QR codes: centre, upper left, lower right. */
export async function fakeCamera(page: Page) {
  const canvas = await page.evaluateHandle(() => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 900, height: 400 })
    setInterval(() => canvas.getContext('2d')?.drawImage(canvas, 0, 0), 100) // the stream needs new frames
    navigator.mediaDevices.getUserMedia = () => Promise.resolve(canvas.captureStream())
    return canvas
  })
  return (...texts: string[]) =>
    canvas.evaluate(
      (canvas, codes) => {
        const context = canvas.getContext('2d')
        if (!context) return
        context.fillStyle = 'white'
        context.fillRect(0, 0, canvas.width, canvas.height)
        context.fillStyle = 'black'
        for (const [index, rows] of codes.entries()) {
          const side = [0, -1, 1][index] ?? 0
          for (const [y, row] of rows.entries())
            for (const [x, isDark] of row.entries())
              if (isDark) context.fillRect(360 + side * 280 + x * 6, 100 + side * 70 + y * 6, 6, 6)
        }
      },
      texts.map((text) => encode(text).data),
    )
}
