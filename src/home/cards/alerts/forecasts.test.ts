/*
 * Checks the bar colours, the hiding of dismissed forecasts and the reading of stored entries,
 * using fixed values and times.
 */
import { expect, it } from 'vitest'
import { barColor, isHidden, validEntries } from './forecasts'

/**
 * 65 reaches 0 and 50, so the last of these gives the colour. A value equal to a threshold reaches
 * it, and -1 reaches none.
 */
const ticks = [0, 50, 80].map((value) => ({ value, color: `from ${value}` }))

it.each([
  [65, 'from 50'],
  [80, 'from 80'],
  [-1, 'var(--dv-line-strong)'],
])('a bar of %i is coloured %s', (value, color) => expect(barColor(ticks, value)).toBe(color))

it('keeps a dismissed forecast hidden only while it says the same', () => {
  const rain = { type: 'rain', cardTitle: '大雨特報', cardContent: '20 毫米' }
  const former = { forecasts: [{ ...rain, hide: true }] } as never
  const hidden = [rain, { ...rain, cardContent: '80 毫米' }, { ...rain, type: 'heat' }].map((forecast) =>
    isHidden(forecast as never, former),
  )
  // The last call has no former entry, so nothing can be hidden.
  expect([...hidden, isHidden(rain as never)]).toEqual([true, false, false, false])
})

it('keeps only the stored entries that are complete and have not expired', () => {
  const entry = (expiredTime?: string) => ({ expiredTime, forecasts: [] })
  // Expires one second after the time passed below. The first stored entry expires exactly then
  // and is dropped, as the expiry has to be later.
  const valid = entry('2026-06-10 12:00:01')
  const stored = [entry('2026-06-10 12:00:00'), entry(), null, { expiredTime: valid.expiredTime }, valid]
  expect(validEntries(JSON.stringify(stored), new Date(2026, 5, 10, 12).getTime())).toEqual([valid])
  expect(validEntries('{}', 0)).toEqual([])
})
