/*
 * Checks that the row's switch follows its prop and not the tap.
 */
import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { nextTick } from 'vue'
import ListRow from './ListRow.vue'

it('keeps the switch as the page has it until the page agrees to the change', async () => {
  const row = mount(ListRow, { props: { title: '包裹隱私設定', switch: false } })
  const control = row.get<HTMLInputElement>('[role=switch]')

  // This ticks the box in the DOM while the prop stays false, so the row itself has to set it
  // back.
  await control.setValue(true)
  expect(row.emitted('update:switch')).toEqual([[true]])
  await nextTick()
  expect(control.element.checked).toBe(false)

  await row.setProps({ switch: true })
  expect(control.element.checked).toBe(true)
})
