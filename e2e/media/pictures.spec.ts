/*
 * Checks how pictures behave on the guideline page for media: the carousel, the photo viewer with
 * its cache, the handling of pictures that fail to load, and the export of an element as a
 * picture. The tests move the page with a mouse, taps or raw touch events, and call the app's own
 * modules through inApp where no button leads to a function. Several turn on reduced motion first,
 * which stops the carousel's own steps and leaves the swipes and dots as the only cause of a
 * change.
 */
import { readFile } from 'node:fs/promises'
import { expect, type Download, type Page } from '@playwright/test'
import { inApp, startAs } from '../app.ts'
import { test } from '../test.ts'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
/**
 * Skips a page that contains .home-content, so that the dots of a carousel there aren't mistaken
 * for the one under test.
 */
const currentDot = (page: Page) => page.locator('.page:not(:has(.home-content)) .app-carousel [aria-current=true]')
const contentOf = async (download: Promise<Download>) => readFile(await (await download).path())

async function swipeLeft(page: Page, y: number) {
  await page.mouse.move(340, y)
  await page.mouse.down()
  await page.mouse.move(40, y, { steps: 8 })
  await page.mouse.up()
}

test('the carousel loops by itself, and rests while covered and under reduced motion', async ({ page }) => {
  // The clock has to be replaced before the app starts, otherwise the carousel's timer would run
  // on the real one. It is then paused, and time passes only through runFor.
  await page.clock.install()
  await startAs(page, 'visitor', '/#/guideline/Media')
  await expect(page.locator('.page-current .swiper-initialized')).toHaveCount(2)
  await page.clock.pauseAt(await page.evaluate(() => Date.now() + 1000))
  // Reads the second character of the dot's label: 第3頁，共3頁 gives 3. This works for page numbers of
  // one digit.
  const slide = async () => Number((await currentDot(page).getAttribute('aria-label'))?.charAt(1))
  async function stepsAfterOneInterval() {
    await page.waitForTimeout(700) // CSS transitions run in real time
    const before = await slide()
    await page.clock.runFor(3000)
    // Counts the steps round the loop of three: from slide 3 to slide 1 it is (1 - 3 + 3) % 3 = 1,
    // and without a move 0.
    return ((await slide()) - before + 3) % 3
  }
  await page.clock.runFor(3000)
  for (let round = 0; round < 3; round++) expect(await stepsAfterOneInterval()).toBe(1)

  await page.emulateMedia({ reducedMotion: 'reduce' })
  expect(await stepsAfterOneInterval()).toBe(0)
  await page.emulateMedia({ reducedMotion: null })
  await inApp(page, async () => (await import('@/shell/dialogs/dialogs')).$alert('請稍候'))
  expect(await stepsAfterOneInterval()).toBe(0)
  await page.getByRole('dialog').getByRole('button').tap()
  expect(await stepsAfterOneInterval()).toBe(1)
  await inApp(page, async () => void (await import('@/shell/router/views')).openPage('List'))
  await page.waitForTimeout(500)
  await page.clock.runFor(1000)
  expect(await stepsAfterOneInterval()).toBe(0)
})

// The button takes the carousel from three slides to one, then two, then three again. One slide
// shows no dots, two alternate, and the slide in view is kept when the third returns.
test('the carousel keeps its slides in order when their number changes', async ({ page }) => {
  await page.emulateMedia({ reducedMotion: 'reduce' })
  await startAs(page, 'visitor', '/#/guideline/Media')
  const carousel = page.locator('.page-current .app-carousel').first()
  const expectInView = (name: string) => expect(carousel.getByAltText(name)).toBeInViewport({ ratio: 0.9 })
  const changeCount = () => page.getByRole('button', { name: '改變張數' }).click()
  async function swipeThrough(...names: string[]) {
    await expect(carousel.locator('.swiper-initialized')).toBeVisible()
    for (const name of names) {
      await swipeLeft(page, 250)
      await expectInView(name)
    }
  }
  await swipeThrough('游泳池', '交誼廳', '中庭花園', '游泳池')
  await changeCount()
  await expectInView('中庭花園')
  await expect(currentDot(page)).toHaveCount(0)
  await changeCount()
  await swipeThrough('游泳池', '中庭花園', '游泳池')
  await changeCount()
  await expectInView('游泳池')
  await swipeThrough('交誼廳', '中庭花園')
})

test('a carousel whose page rerenders on every slide keeps looping, and its dots work', async ({ page }) => {
  await page.emulateMedia({ reducedMotion: 'reduce' })
  await startAs(page, 'visitor', '/#/guideline/Media')
  await expect(page.locator('.page-current .swiper-initialized')).toHaveCount(2)
  const track = await page.locator('.page-current .swiper').first().elementHandle()
  // Keeps a handle on the Swiper instance that exists before the dots are used. Swiper sets
  // destroyed on an instance that it tears down, so the undefined at the end proves that
  // rerendering has not rebuilt the carousel.
  const first = await track.getProperty('swiper')
  for (const name of ['第3頁，共3頁', '第2頁，共3頁']) {
    await button(page, name).click()
    await expect(currentDot(page)).toHaveAccessibleName(name)
  }
  await expect(page.getByRole('img', { name: '游泳池' })).toBeInViewport({ ratio: 0.9 })
  expect(await first.evaluate((swiper: { destroyed?: boolean }) => swiper.destroyed)).toBeUndefined()
})

test('a damaged copy in the cache is downloaded again on retry, and a good one serves offline', async ({ page }) => {
  await startAs(page, 'visitor', '/#/guideline/Media')
  await expect(button(page, '新增照片')).toBeVisible()
  const open = () =>
    inApp(page, async () =>
      (await import('@/shell/photos/openPhotoViewer')).openPhotoViewer(['/favicon.svg?photo'], {
        cache: { subFolder: 'announcement' },
      }),
    )
  const expectPhoto = () => expect(page.getByAltText('照片1')).not.toHaveJSProperty('naturalWidth', 0)
  // Only the first request gets the damaged body; the retry reaches the real file. Afterwards all
  // requests are aborted, so the second opening can show the photo only from the cache.
  await page.route('**/*?photo', (route) => route.fulfill({ contentType: 'image/png', body: 'cut off' }), { times: 1 })
  await open()
  await button(page, '重新載入').click()
  await expectPhoto()
  await button(page, '關閉').click()
  // Waits until the old picture is gone, or the check after the second opening could be met by it.
  await expect(page.getByAltText('照片1')).toHaveCount(0)
  await page.route('**/*?photo', (route) => route.abort())
  await open()
  await expectPhoto()
})

test("a picture that can't be loaded is hidden in an article, replaced in a strip, and spoils no rendering", async ({
  page,
}) => {
  await page.route('**/lounge*.svg', (route) => route.abort())
  await startAs(page, 'visitor', '/#/guideline/Media')
  await expect(page.locator('.server-html img')).toHaveAttribute('hidden')
  // The attribute alone isn't enough, since a style rule for images could override it; so the real
  // visibility is checked as well.
  await expect(page.locator('.server-html img')).toBeHidden()
  const thumbnail = button(page, '放大瀏覽 照片3').last().locator('img')
  await thumbnail.scrollIntoViewIfNeeded()
  await expect(thumbnail).toHaveAttribute('src', /cantdisplay/)
  const { outcome } = await inApp(page, async () =>
    (await import('@/device/sharing/elementPicture')).renderElement(
      document.querySelector('.server-html') ?? document.body,
      'article.png',
    ),
  )
  expect(outcome).toBe('rendered')
})

test('a swiped carousel opens the photo in view; the viewer pages, zooms and shares a JPEG', async ({ page }) => {
  await page.emulateMedia({ reducedMotion: 'reduce' })
  await startAs(page, 'visitor', '/#/guideline/Media')
  await expect(page.locator('.page-current .swiper-initialized')).toHaveCount(2)
  // The way goes from slide 3 by a swipe to 1 and by another to 2, so the tap has to open the
  // viewer at 2 / 3.
  await button(page, '第3頁，共3頁').click()
  await expect(page.getByRole('img', { name: '交誼廳', exact: true })).toBeInViewport({ ratio: 0.9 })
  await swipeLeft(page, 250)
  await expect(currentDot(page)).toHaveAccessibleName('第1頁，共3頁')
  await swipeLeft(page, 250)
  await page.touchscreen.tap(195, 250)
  const viewer = page.getByRole('dialog', { name: '照片瀏覽' })
  await expect(viewer).toContainText('2 / 3')
  // The tags are expected as visible text, which means that the caption is shown as plain text and
  // not rendered as markup.
  await expect(viewer).toContainText('<b>27°C</b>')
  await swipeLeft(page, 400)
  await expect(viewer).toContainText('3 / 3')
  await page.keyboard.press('ArrowLeft')
  await button(page, '放大瀏覽').click()
  await expect.poll(async () => (await viewer.getByAltText('照片2').boundingBox())?.width).toBeGreaterThan(800)
  await expect(button(page, '分享')).toHaveCount(0)
  await page.goBack()
  await expect(viewer).toHaveCount(0)

  await button(page, '放大瀏覽 照片1').first().click()
  const download = page.waitForEvent('download')
  await button(page, '分享').click()
  // A JPEG file begins with the bytes ff d8 ff, so this checks the content and not just the file's
  // name.
  expect((await contentOf(download)).subarray(0, 3).toString('hex')).toBe('ffd8ff')
})

test('a pinch zooms the photo, and a finger then moves it without turning the page', async ({ page }) => {
  await startAs(page, 'visitor', '/#/guideline/Media')
  await button(page, '放大瀏覽 照片2').first().tap()
  const viewer = page.getByRole('dialog', { name: '照片瀏覽' })
  const box = () => viewer.getByAltText('照片2').boundingBox()
  await expect(viewer.getByText('載入中')).toHaveCount(0)
  await expect.poll(async () => (await box())?.width).toBe(390)
  // Playwright's touchscreen can only tap, so pinches and drags are sent as raw touch events
  // through a DevTools session.
  const screen = await page.context().newCDPSession(page)
  async function drag(...fingers: [from: number, to: number][]) {
    for (let step = 0; step <= 8; step++) {
      // Step 0 puts the fingers down and steps 1 to 8 move them evenly: from 340 to 60 each move
      // is 35 pixels to the left.
      const touchPoints = fingers.map(([from, to], id) => ({ id, x: from + ((to - from) * step) / 8, y: 400 }))
      await screen.send('Input.dispatchTouchEvent', { type: step ? 'touchMove' : 'touchStart', touchPoints })
    }
    await page.waitForTimeout(200) // without a rest it would be a fling, and Chromium swallows the tap after one
    await screen.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
    await page.waitForTimeout(500)
  }

  // The fingers go from 40 to 190 pixels apart, a factor of 4.75, but the width stops at three
  // times 390, which is 1170. Their middle stays at 195, so the photo remains centred, at about
  // -390.
  await drag([175, 100], [215, 290])
  await expect.poll(async () => (await box())?.width).toBeCloseTo(3 * 390, 0)
  await drag([340, 60])
  await expect.poll(async () => (await box())?.x).toBeLessThan(-500)
  await expect(viewer).toContainText('2 / 3')
  await button(page, '縮小').tap()
  await expect.poll(async () => (await box())?.width).toBe(390)
  // The same drag that moved the enlarged photo now turns the page, because the photo is back at
  // its normal size.
  await drag([340, 60])
  await expect(viewer).toContainText('3 / 3')
})

test("an article's picture opens in the viewer, which retries a failed photo and closes with the page", async ({
  page,
}) => {
  await startAs(page, 'visitor', '/#/guideline/Media')
  await expect(button(page, '整修後的交誼廳')).toHaveAttribute('loading', 'eager')
  await button(page, '整修後的交誼廳').press('Enter')
  await expect(page.getByRole('dialog').getByRole('img')).toHaveAttribute('src', /lounge/)
  await expect(page.getByRole('dialog')).not.toContainText('1 / 1')
  await button(page, '關閉').click()

  // Only the first request fails, so the reload button is able to succeed.
  await page.route('**/favicon.svg?photo', (route) => route.abort(), { times: 1 })
  await inApp(page, async () =>
    (await import('@/shell/photos/openPhotoViewer')).openPhotoViewer(['/favicon.svg?photo']),
  )
  await button(page, '重新載入').click()
  await expect(page.locator('img[src$="?photo"]')).not.toHaveJSProperty('naturalWidth', 0)
  await inApp(page, async () => void (await import('@/shell/router/views')).openPage('List'))
  await expect(page.getByRole('dialog')).toHaveCount(0)
})

test('both codes can be read back from the picture of an element', async ({ page }) => {
  await startAs(page, 'visitor', '/#/guideline/Media')
  await expect(page.locator('.code-drawing svg')).toHaveCount(2)
  const download = page.waitForEvent('download')
  await button(page, '分享成圖片').click()
  // The picture enters the browser as base64 text and becomes a blob again through a data URL,
  // since the app's decoder runs there.
  const codes = await inApp(
    page,
    async (base64) => {
      const decoder = await (await import('@/device/camera/decoder')).loadDecoder()
      const picture = await (await fetch(`data:image/png;base64,${base64}`)).blob()
      return (await decoder.detect(picture)).map(({ format, rawValue }) => `${format} ${rawValue}`)
    },
    (await contentOf(download)).toString('base64'),
  )
  // Sorted because the order in which the decoder reports the codes doesn't matter here.
  expect(codes.sort()).toEqual(['code_39 /DV8+2K6', 'qr_code 晴川苑 B 棟 12 樓之 3'])
})
