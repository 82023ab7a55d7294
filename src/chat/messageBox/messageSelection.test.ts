import { expect, it } from 'vitest'
import { isSelected, nothingSelected, toggleAll, toggleRow } from './messageSelection'

const loaded = [1, 2, 3]
const chosenIn = (selection: typeof nothingSelected, ids: number[]) => ids.filter((id) => isSelected(selection, id))

it('chooses rows one by one, which never becomes the whole list', () => {
  let selection = nothingSelected
  for (const id of loaded) selection = toggleRow(selection, id, loaded)
  expect([selection.kind, chosenIn(selection, [...loaded, 4])]).toEqual(['rows', loaded])
  expect(chosenIn(toggleRow(selection, 2, loaded), loaded)).toEqual([1, 3])
})

it('includes rows that load later, until one is taken out', () => {
  const all = toggleAll(nothingSelected)
  expect(chosenIn(all, [1, 99])).toEqual([1, 99])
  const partly = toggleRow(all, 2, loaded)
  expect([partly.kind, chosenIn(partly, [1, 2, 3, 99])]).toEqual(['partly', [1, 3]])
  expect(toggleRow(partly, 2, loaded).kind).toBe('partly')
  expect(toggleAll(partly)).toEqual(nothingSelected)
})
