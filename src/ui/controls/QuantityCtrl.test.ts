/*
 * Mounts the control under a small parent that holds the quantity, then taps its buttons or types
 * into its field. What counts is the parent's value, the delete event and the text left in the
 * field.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { h, ref } from 'vue'
import QuantityCtrl from './QuantityCtrl.vue'

function stepper(start: number, props: { min?: number; max?: number; editable?: boolean }) {
  const quantity = ref(start)
  const onDelete = vi.fn()
  const model = { 'onUpdate:modelValue': (value: number) => (quantity.value = value) }
  // The render function reads `quantity`, so an update comes back to the control as its new
  // `modelValue`.
  const wrapper = mount(() =>
    h(QuantityCtrl, { label: '數量', modelValue: quantity.value, onDelete, ...model, ...props }),
  )
  const tap = (name: string) => wrapper.get(`[aria-label=${name}]`).trigger('click')
  return { quantity, onDelete, wrapper, tap }
}

it('stays between its limits', async () => {
  const { quantity, onDelete, tap } = stepper(1, { max: 2 })
  await tap('減少')
  expect(quantity.value).toBe(1)
  await tap('增加')
  await tap('增加')
  expect(quantity.value).toBe(2)
  expect(onDelete).not.toHaveBeenCalled()
})

it('asks to delete instead of reaching 0', async () => {
  const { quantity, onDelete, tap } = stepper(2, { min: 0 })
  await tap('減少')
  // The first tap goes from 2 to 1; this one leaves the 1 and emits the delete event.
  await tap('減少')
  expect([quantity.value, onDelete.mock.calls.length]).toEqual([1, 1])
})

// Even with `min: 0`, typing 0 gives 1: only the button can ask to delete.
it.each([
  ['7', 7],
  ['25', 20],
  ['0', 1],
  ['-3', 1],
  ['', 1],
  ['abc', 1],
])('takes the typed text %j as %d', async (typed, taken) => {
  const { quantity, wrapper } = stepper(1, { min: 0, max: 20, editable: true })
  await wrapper.get('input').setValue(typed)
  await flushPromises()
  expect([quantity.value, wrapper.get('input').element.value]).toEqual([taken, String(taken)])
})
