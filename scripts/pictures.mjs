// Draws the pictures whose fixed names end in .png: pictures/**/x.svg becomes public/**/x.png, at three times its width.
import { mkdir, readdir, readFile } from 'node:fs/promises'
import { dirname } from 'node:path'
import { chromium } from '@playwright/test'
import { needChromium } from './chromium.mjs'

const browser = await chromium.launch({ executablePath: await needChromium() })
const page = await browser.newPage({ deviceScaleFactor: 3 })
for (const file of await readdir('pictures', { recursive: true })) {
  if (!file.endsWith('.svg')) continue
  const target = `public/${file.replace(/svg$/, 'png')}`
  await mkdir(dirname(target), { recursive: true })
  await page.setContent(await readFile(`pictures/${file}`, 'utf8'))
  await page.locator('svg').screenshot({ path: target, omitBackground: true })
}
await browser.close()
