import type { Page } from '@playwright/test'

type Point = [x: number, y: number]

/** Drags one finger across the screen with real touch events. */
export async function swipe(page: Page, [fromX, fromY]: Point, [toX, toY]: Point) {
  const devTools = await page.context().newCDPSession(page)
  const steps = 8
  for (let step = 0; step <= steps; step++)
    await devTools.send('Input.dispatchTouchEvent', {
      type: step ? 'touchMove' : 'touchStart',
      touchPoints: [{ x: fromX + ((toX - fromX) * step) / steps, y: fromY + ((toY - fromY) * step) / steps }],
    })
  await devTools.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  await devTools.detach()
}
