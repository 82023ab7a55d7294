/*
 * Runs the selection functions over three loaded rows, and over ids outside them that act as older
 * or newer messages.
 */
import { expect, it } from 'vitest'
import { isSelected, nothingSelected, toggleAll, toggleRow } from './messageSelection'

/** The newest first. */
const row = (Id: number) => ({ Id, PushingTime: `2027-01-${20 - Id} 08:00:00` })
const loaded = [1, 2, 3].map(row)
const chosenIn = (selection: typeof nothingSelected, ids: number[]) =>
  ids.filter((id) => isSelected(selection, row(id)))

it('chooses rows one by one, which never becomes the whole list', () => {
  let selection = nothingSelected
  for (const { Id } of loaded) selection = toggleRow(selection, Id, loaded)
  expect([selection.kind, chosenIn(selection, [1, 2, 3, 4])]).toEqual(['rows', [1, 2, 3]])
  expect(chosenIn(toggleRow(selection, 2, loaded), [1, 2, 3])).toEqual([1, 3])
})

it('includes older rows that load later, until one is taken out, but none that has just come', () => {
  const all = toggleAll(nothingSelected, loaded)
  // Row 9 has the time of January 11, before the newest loaded row of January 19, so it counts as
  // chosen. Row 0, of January 20, doesn't.
  expect(chosenIn(all, [0, 1, 9])).toEqual([1, 9])
  const partly = toggleRow(all, 2, loaded)
  expect([partly.kind, chosenIn(partly, [1, 2, 3, 9])]).toEqual(['partly', [1, 3]])
  // With row 2 back, all loaded rows are chosen again, yet the kind stays "partly", since older
  // rows are no longer covered.
  expect(toggleRow(partly, 2, loaded).kind).toBe('partly')
  expect(toggleAll(partly, loaded)).toEqual(nothingSelected)
})
