// Draws the pictures whose fixed names end in .png: pictures/**/x.svg becomes public/**/x.png, at three times its width.
// The phone projects' icons, in pictures/android and pictures/ios, go to those projects at their own size.
// A source named x.webp.svg, x.jpg.svg or x.jpeg.svg keeps that format. An argument limits it to paths with that text.
import { mkdir, readdir, readFile, writeFile } from 'node:fs/promises'
import { dirname } from 'node:path'
import { chromium } from '@playwright/test'
import { needChromium } from './chromium.mjs'

const browser = await chromium.launch({ executablePath: await needChromium() })
const page = await browser.newPage({ deviceScaleFactor: 3 })
const iconPage = await browser.newPage({ viewport: { width: 1024, height: 1024 } })

/** @param {Buffer} png */
async function toWebp(png) {
  const address = await page.evaluate(async (base64) => {
    const { createImageBitmap, document } = globalThis
    const picture = await createImageBitmap(await (await fetch(`data:image/png;base64,${base64}`)).blob())
    const canvas = Object.assign(document.createElement('canvas'), { width: picture.width, height: picture.height })
    canvas.getContext('2d')?.drawImage(picture, 0, 0)
    return canvas.toDataURL('image/webp', 0.92)
  }, png.toString('base64'))
  return Buffer.from(address.slice(address.indexOf(',') + 1), 'base64')
}

for (const file of await readdir('pictures', { recursive: true })) {
  if (!file.endsWith('.svg') || !file.includes(process.argv[2] ?? '')) continue
  const isPhoneIcon = /^(android|ios)\b/.test(file)
  const name = file.replace(/(\.webp|\.jpe?g)?\.svg$/, (_, format) => format ?? '.png')
  const target = isPhoneIcon ? name : `public/${name}`
  const canvas = isPhoneIcon ? iconPage : page
  await mkdir(dirname(target), { recursive: true })
  await canvas.setContent(await readFile(`pictures/${file}`, 'utf8'))
  const isJpeg = /\.jpe?g$/.test(target)
  const shot = await canvas.locator('svg').screenshot(isJpeg ? { type: 'jpeg', quality: 90 } : { omitBackground: true })
  await writeFile(target, target.endsWith('.webp') ? await toWebp(shot) : shot)
}
await browser.close()
