/*
 * Checks `showAd` against a stubbed `fetch`: what it asks for, what it puts into the page and what
 * it resolves to.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { showAd } from './ads'

afterEach(() => {
  document.body.replaceChildren()
})

const request = { unit: '/ads/bottom', width: 320, height: 50, targeting: { app: 'dovrin' }, label: 'AD' }
/**
 * The picture is a data URL, so that loading it needs no server.
 */
const ad = { text: 'Clean home', picture: 'data:image/svg+xml,<svg/>', address: 'https://shop.example/' }

/**
 * Hands back the pending promise of `showAd`, so each test awaits the outcome itself before it
 * looks at the page.
 */
function ask(answer: () => Promise<Response>, unit = request.unit) {
  const asked = vi.fn(answer)
  vi.stubGlobal('fetch', asked)
  const place = document.body.appendChild(document.createElement('div'))
  const onTap = vi.fn()
  return { asked, place, onTap, isShown: showAd(place, { ...request, unit }, onTap) }
}

it('draws the ad that the network chooses, and tells where a tap leads', async () => {
  const { asked, place, isShown, onTap } = ask(() => Promise.resolve(Response.json(ad)))
  expect(await isShown).toBe(true)
  expect(asked).toHaveBeenCalledExactlyOnceWith('/ads/bottom?size=320x50&app=dovrin')
  expect(place.querySelector('img')?.alt).toBe(ad.text)
  expect(place.textContent).toBe('AD')
  // The tap must hand over the address and not open it, which is left to `onTap`.
  place.querySelector('button')?.click()
  expect(onTap).toHaveBeenCalledExactlyOnceWith(ad.address)
})

it.each([
  ['the network has none', () => Promise.resolve(Response.json(null))],
  ['the answer is no ad', () => Promise.resolve(new Response('<!doctype html>'))],
  ['the network is away', () => Promise.reject(new TypeError('Failed to fetch'))],
])('says that the place stays empty when %s', async (_, answer) => {
  // `isAd` turns `null` down, the HTML page makes `json()` reject, and in the last case `fetch`
  // itself rejects. All three must end as false.
  const { place, isShown } = ask(answer)
  expect(await isShown).toBe(false)
  expect(place.childElementCount).toBe(0)
})

it('asks nobody where no ad network is set', async () => {
  const { asked, isShown } = ask(() => Promise.resolve(Response.json(ad)), '')
  expect(await isShown).toBe(false)
  expect(asked).not.toHaveBeenCalled()
})
