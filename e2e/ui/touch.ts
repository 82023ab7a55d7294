import type { Locator, Page } from '@playwright/test'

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

/** Taps twice at the same place. The app sees exactly this pause in ms, however busy the machine is. */
export async function tapTwiceAt(page: Page, [x, y]: Point, pause: number) {
  const screen = await page.context().newCDPSession(page)
  const start = performance.timeOrigin + performance.now()
  for (const time of [start, start + pause]) {
    const timestamp = time / 1000
    await Promise.all([
      screen.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x, y }], timestamp }),
      screen.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [], timestamp }), // at once: no long press
    ])
    await page.waitForTimeout(pause)
  }
  await screen.detach()
}

/** Taps as an impatient finger does. */
export async function doubleTap(control: Locator) {
  await control.click({ trial: true }) // waits until it stands still
  const box = await control.boundingBox()
  if (!box) throw new Error('It is gone')
  await tapTwiceAt(control.page(), [box.x + box.width / 2, box.y + box.height / 2], 200)
}

/** Taps controls that are on the screen quickly one after the other, without waiting for what the first taps do. */
export async function tapInTurn(controls: Locator[]) {
  await controls[0]?.click({ trial: true }) // waits until it takes taps
  const page = controls[0]?.page()
  const boxes = []
  for (const control of controls) boxes.push(await control.boundingBox()) // at once, they can block one another
  for (const box of boxes) {
    if (!page || !box) throw new Error('It is not on the screen')
    await page.touchscreen.tap(box.x + box.width / 2, box.y + box.height / 2)
    await page.waitForTimeout(100)
  }
}

/** Taps one control after the other, each before the finger on the last one is lifted. */
export async function tapOverlapping(controls: Locator[]) {
  const page = controls[0]?.page()
  if (!page) return
  await controls[0]?.click({ trial: true }) // waits until it stands still
  const screen = await page.context().newCDPSession(page)
  let fingers: { id: number; x: number; y: number }[] = []
  for (const [id, control] of controls.entries()) {
    const { x = 0, y = 0 } = (await control.boundingBox()) ?? {}
    const finger = { id, x: x + 20, y: y + 20 }
    await screen.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [...fingers, finger] })
    fingers = [finger]
    await screen.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: fingers }) // lifts the other one
  }
  await screen.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  await screen.detach()
}
