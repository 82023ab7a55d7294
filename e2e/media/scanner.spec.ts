import { mkdirSync, renameSync, writeFileSync } from 'node:fs'
import { resolve } from 'node:path'
import { expect, type Page } from '@playwright/test'
import { encode } from 'uqr'
import { findChromium } from '../../scripts/chromium.mjs'
import { inApp, startAs } from '../app.ts'
import { test } from '../test.ts'
import { fakeCamera } from './camera.ts'

const chargerCode = 'https://example.com/?page=EVCharging&param=connectorSn:充電A12345'
const videoFile = resolve('.cache/qr-code.y4m')

/** Writes one greyscale frame with the QR code, for Chromium's fake camera. */
function writeVideo() {
  // Each QR module covers 7 by 7 pixels, and the code is centred in the frame. For a code 33
  // modules wide, pixel 320 of 640 gives floor(0 / 7 + 16.5) = 16, the middle module.
  const [width, height, scale] = [640, 480, 7]
  const { data, size } = encode(chargerCode)
  const moduleAt = (pixel: number, length: number) => Math.floor((pixel - length / 2) / scale + size / 2)
  // Pixels outside the code give an index below 0 or past the end. The optional chaining turns
  // these into undefined, so they get the light value 220 and form the margin around the code.
  const brightness = Uint8Array.from({ length: width * height }, (_, pixel) =>
    data[moduleAt(Math.floor(pixel / width), height)]?.[moduleAt(pixel % width, width)] ? 30 : 220,
  )
  const header = Buffer.from(`YUV4MPEG2 W${width} H${height} F15:1 Ip A1:1 C420jpeg\nFRAME\n`)
  // Renamed into place, because another worker's browser may be reading it.
  const draft = `${videoFile}.${process.pid}`
  // The process id in the draft's name keeps workers from writing into each other's draft.
  mkdirSync('.cache', { recursive: true })
  // A 4:2:0 frame is a full brightness plane followed by two colour planes of a quarter of its
  // size each. That makes 307200 bytes plus 153600 bytes here, and 128 in the colour planes means
  // no colour.
  writeFileSync(draft, Buffer.concat([header, brightness, Buffer.alloc((width * height) / 2, 128)]))
  renameSync(draft, videoFile)
}

test.use({
  launchOptions: {
    executablePath: findChromium(),
    args: [
      '--use-fake-device-for-media-stream',
      '--use-fake-ui-for-media-stream',
      `--use-file-for-fake-video-capture=${videoFile}`,
    ],
  },
})
// Each worker writes the file before its first test, so it is there by the time a page turns the
// camera on.
test.beforeAll(writeVideo)

/** Returns a function that counts the cameras that the page has turned on and not off again. */
async function watchCameras(page: Page) {
  // The array lives in the page and only a handle comes back, so the counter can read its current
  // state later. A reload would discard both the array and the patch.
  const streams = await page.evaluateHandle(() => {
    const opened: MediaStream[] = []
    const { mediaDevices } = navigator
    // Without the binding, the browser rejects the call, because getUserMedia needs its
    // MediaDevices object as receiver.
    const open = mediaDevices.getUserMedia.bind(mediaDevices)
    // The stream is noted and then handed on unchanged. A refused request adds nothing to the
    // list.
    mediaDevices.getUserMedia = (constraints) => open(constraints).then((stream) => (opened.push(stream), stream))
    return opened
  })
  // Streams stay in the list for good. One stops counting when it becomes inactive, which happens
  // once all its tracks have ended.
  return () => streams.evaluate((all) => all.filter(({ active }) => active).length)
}

const isScannerOpen = (page: Page) =>
  inApp(page, async () => (await import('@/backend/store/appStore')).useAppStore().isScannerOpen)

const openScanner = (page: Page) => page.getByRole('button', { name: '掃描條碼' }).click()

test("reads a QR code through the camera with the app's own files, and turns the camera off", async ({ page }) => {
  await startAs(page, 'visitor', '/#/guideline/Media')
  const hosts = new Set<string>()
  // Listening starts after the app is up, so only requests made from here on count. The last check
  // wants exactly the page's own origin: a foreign host fails it, and so would a scan without a
  // single request.
  page.on('request', (request) => hosts.add(new URL(request.url()).origin))
  const camerasOn = await watchCameras(page)
  await openScanner(page)
  await expect(page.getByText(`讀取結果：${chargerCode}（qr_code）`)).toBeVisible({ timeout: 15_000 })
  await expect(page.getByRole('dialog')).toHaveCount(0)
  // Read once and not polled, so the camera must already be off when the dialog has gone.
  expect(await camerasOn()).toBe(0)
  expect([...hosts]).toEqual([new URL(page.url()).origin])
})

test('pauses while the page handles a code, reads again afterwards, and closes with its page', async ({ page }) => {
  await startAs(page, 'visitor', '/#/guideline/Media')
  await expect(page.getByRole('button', { name: '掃描條碼' })).toBeVisible()
  const camerasOn = await watchCameras(page)
  await page.getByRole('button', { name: '連續掃描' }).click()
  const [alert, scanner] = [page.getByRole('dialog', { name: '讀取結果' }), page.locator('.code-scanner')]
  await expect(alert).toContainText(chargerCode, { timeout: 15_000 })
  // The code stays in front of the camera during this second. A scanner that read on behind the
  // alert would have raised the count above 1.
  await page.waitForTimeout(1000)
  await expect(alert).toContainText('第 1 次')
  await alert.getByRole('button').click()
  await expect(page.getByText('第 2 次')).toBeVisible()
  // Reading again must not leave a second stream running beside the first.
  expect(await camerasOn()).toBe(1)

  await inApp(page, async () => void (await import('@/shell/router/views')).openPage('List'))
  await expect(scanner).toHaveCount(0)
  expect(await camerasOn()).toBe(0)
})

test('reads the code in the middle when several are in view, as on an invoice', async ({ page }) => {
  await startAs(page, 'visitor', '/#/guideline/Media')
  const showToCamera = await fakeCamera(page)
  // Three codes are in view at once, and only the text 'aimed at' may come out as the result.
  await showToCamera('aimed at', 'left', 'right')
  await openScanner(page)
  await expect(page.getByText('讀取結果：')).toContainText('aimed at', { timeout: 15_000 })
})

test('inside a page the camera is off while the page is covered or the app hidden, and recovers', async ({ page }) => {
  await startAs(page, 'visitor', '/#/guideline/Media')
  const camerasOn = await watchCameras(page)
  await page.getByRole('button', { name: '在頁面中掃描' }).click()
  await expect(page.getByText(`讀取結果：${chargerCode}`)).toBeVisible({ timeout: 15_000 })

  await inApp(page, async () => void (await import('@/shell/router/views')).openPage('List'))
  await expect.poll(camerasOn).toBe(0)
  expect(await isScannerOpen(page)).toBe(false)
  await expect(page.locator('.page-previous .code-scanner')).toBeHidden()
  // The page transition has to be over before going back, so that the return starts from a settled
  // page.
  await expect(page.locator('.router-transition')).toHaveCount(0)
  await page.goBack()
  await expect.poll(camerasOn).toBe(1)
  expect(await isScannerOpen(page)).toBe(true)

  for (const value of [true, false]) {
    // An own property on the document hides the browser's value. It must be configurable, or the
    // second round could not redefine it. Setting it fires no event, so the event is sent by hand:
    // true must bring the count to 0, false back to 1.
    await page.evaluate((value) => {
      Object.defineProperty(document, 'hidden', { value, configurable: true })
      document.dispatchEvent(new Event('visibilitychange'))
    }, value)
    await expect.poll(camerasOn).toBe(value ? 0 : 1)
  }

  // Another app takes the camera.
  await expect(page.getByText('請將條碼對準框內')).toBeVisible()
  // The event is only simulated and the track itself stays live. The count of 1 after the retry
  // therefore also shows that the old stream was stopped, since one left running beside a new one
  // would give 2.
  await page.locator('video').evaluate(({ srcObject }: HTMLVideoElement) => {
    ;(srcObject as MediaStream).getTracks()[0]?.dispatchEvent(new Event('ended'))
  })
  await expect(page.getByRole('alert')).toContainText('啟動掃描功能失敗。')
  await page.getByRole('button', { name: '再試一次' }).click()
  await expect(page.getByText('請將條碼對準框內')).toBeVisible()
  expect(await camerasOn()).toBe(1)
})

test('does not open over another page when it is asked to after its page was left', async ({ page }) => {
  await startAs(page, 'visitor', '/#/guideline/Media')
  const camerasOn = await watchCameras(page)
  // A handle stays tied to this very element, whereas a locator would search the page afresh after
  // the change.
  const button = await page.getByRole('button', { name: '連續掃描' }).elementHandle()
  await inApp(page, async () => void (await import('@/shell/router/views')).openPage('List'))
  await expect(page.locator('.page-previous .pass')).toBeAttached()
  // A dispatched event skips the checks for visibility and cover that a normal click makes, so it
  // reaches the button of the page that was left.
  await button.dispatchEvent('click')
  // The checks for absence would pass at once, so a late opening gets half a second to show
  // itself.
  await page.waitForTimeout(500)
  await expect(page.locator('dialog[open]')).toHaveCount(0)
  expect(await camerasOn()).toBe(0)
})

test('explains a refused camera and takes a typed code', async ({ page }) => {
  await startAs(page, 'visitor', '/#/guideline/Media')
  await page.evaluate(() => {
    // NotAllowedError is the name browsers use when permission for the camera is refused.
    navigator.mediaDevices.getUserMedia = () => Promise.reject(new DOMException('Denied', 'NotAllowedError'))
  })
  await openScanner(page)
  await expect(page.getByRole('alert')).toContainText('需開啟相機權限')
  expect(await isScannerOpen(page)).toBe(true)
  // Even with the error showing, the scanner counts as open, and going back must close it.
  await page.goBack()
  await expect.poll(() => isScannerOpen(page)).toBe(false)

  await openScanner(page)
  await page.getByRole('button', { name: '前往設定' }).click()
  await expect(page.getByText(/網址列旁的圖示/)).toBeVisible()
  await page.getByRole('button', { name: '我知道了' }).click()
  await page.getByRole('button', { name: '手動輸入代碼' }).click()
  await expect(page.getByRole('button', { name: '確定' })).toBeDisabled()
  // The keys go to whatever has the focus, so the field must have taken it by itself. The blanks
  // around the code must be gone from the result.
  await page.keyboard.type(' AB12CD ')
  await page.keyboard.press('Enter')
  await expect(page.getByText('讀取結果：AB12CD（typed）')).toBeVisible()
})
