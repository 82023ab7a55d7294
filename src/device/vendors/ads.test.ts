import { afterEach, expect, it, vi } from 'vitest'
import { openAd } from './ads'
import './ads.web' // preloaded, so that the first test doesn't time out

afterEach(() => {
  document.body.replaceChildren()
})

const request = { unit: '/ads/bottom', width: 320, height: 50, targeting: { app: 'dovrin' }, label: 'AD' }
const ad = { text: 'Clean home', picture: 'data:image/svg+xml,<svg/>', address: 'https://shop.example/' }

function open(answer: () => Promise<Response>, unit = request.unit) {
  const asked = vi.fn(answer)
  vi.stubGlobal('fetch', asked)
  const place = document.body.appendChild(document.createElement('div'))
  const onAnswer = vi.fn()
  const onTap = vi.fn()
  const banner = openAd('banner', place, { ...request, unit }, onAnswer, onTap)
  return { asked, place, onAnswer, onTap, banner }
}

it('draws the ad that the network chooses, and tells where a tap leads', async () => {
  const { asked, place, onAnswer, onTap, banner } = open(() => Promise.resolve(Response.json(ad)))
  await vi.waitFor(() => expect(onAnswer).toHaveBeenCalledExactlyOnceWith(false))
  expect(asked).toHaveBeenCalledExactlyOnceWith('/ads/bottom?size=320x50&app=dovrin')
  expect(place.querySelector('img')?.alt).toBe(ad.text)
  expect(place.textContent).toBe('AD')
  place.querySelector('button')?.click()
  expect(onTap).toHaveBeenCalledExactlyOnceWith(ad.address)

  banner.hide()
  await vi.waitFor(() => expect(place.hidden).toBe(true))
  banner.show()
  await vi.waitFor(() => expect(place.hidden).toBe(false))
})

it.each([
  ['the network has none', () => Promise.resolve(Response.json(null))],
  ['the answer is no ad', () => Promise.resolve(new Response('<!doctype html>'))],
  ['the network is away', () => Promise.reject(new TypeError('Failed to fetch'))],
])('says that the place stays empty when %s', async (_, answer) => {
  const { place, onAnswer } = open(answer)
  await vi.waitFor(() => expect(onAnswer).toHaveBeenCalledExactlyOnceWith(true))
  expect(place.childElementCount).toBe(0)
})

it('asks nobody where no ad network is set', async () => {
  const { asked, onAnswer } = open(() => Promise.resolve(Response.json(ad)), '')
  await vi.waitFor(() => expect(onAnswer).toHaveBeenCalledExactlyOnceWith(true))
  expect(asked).not.toHaveBeenCalled()
})
