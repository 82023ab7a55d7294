import type { Page } from '@playwright/test'
import { encode } from 'uqr'

/** Replaces the camera with a picture of up to three QR codes around its centre. */
export async function showToCamera(page: Page, ...texts: string[]) {
  const codes = texts.map((text) => encode(text).data)
  await page.evaluate((matrices) => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 720, height: 400 })
    const context = canvas.getContext('2d')
    const step = (position: number) => position - (matrices.length - 1) / 2
    setInterval(() => {
      if (!context) return
      context.fillStyle = 'white'
      context.fillRect(0, 0, 720, 400)
      context.fillStyle = 'black'
      for (const [position, rows] of matrices.entries())
        for (const [y, row] of rows.entries())
          for (const [x, isDark] of row.entries())
            if (isDark) context.fillRect(290 + step(position) * 240 + x * 6, 130 + step(position) * 100 + y * 6, 6, 6)
    }, 100)
    navigator.mediaDevices.getUserMedia = () => Promise.resolve(canvas.captureStream())
  }, codes)
}
