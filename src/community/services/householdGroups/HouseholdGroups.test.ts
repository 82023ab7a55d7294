/*
 * Mounts the groups with rows of two households, picks one through the mocked chooser and then
 * swaps the rows, to check when the choice holds and when it lapses.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { h } from 'vue'
import { chooseAction } from '@/device/dialogs/pickers'
import HouseholdGroups from './HouseholdGroups.vue'

vi.mock('@/device/dialogs/pickers')

it('keeps the chosen household across a reload, and shows all once it is gone', async () => {
  const groups = mount(HouseholdGroups, {
    props: { rows: ['B', '12', 'B'], householdOf: (row) => ({ id: String(row), name: String(row) }) },
    slots: { default: ({ rows }) => h('p', rows.length) },
  })
  const shown = () => groups.findAll('section').map((group) => `${group.get('h2').text()}:${group.get('p').text()}`)
  expect(shown()).toEqual(['B:2', '12:1'])

  vi.mocked(chooseAction).mockResolvedValue(2)
  await groups.get('button').trigger('click')
  await flushPromises()
  // The order is reversed on purpose: the choice must follow household 12 and not its place in the
  // list.
  await groups.setProps({ rows: ['12', 'B'] })
  expect(shown()).toEqual(['12:1'])

  await groups.setProps({ rows: ['B'] })
  // Household 12 comes back, yet both groups show: a choice that has lapsed isn't restored.
  await groups.setProps({ rows: ['B', '12'] })
  expect([groups.get('button').text(), ...shown()]).toEqual(['全部', 'B:1', '12:1'])
})
