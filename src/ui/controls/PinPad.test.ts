import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import PinPad from './PinPad.vue'

function openPad(props: { modelValue?: string; warning?: string; busy?: boolean } = {}) {
  const pad = mount(PinPad, { props })
  const press = async (...keys: string[]) => {
    for (const key of keys) {
      const named = pad.findAll('button').filter((b) => b.text() === key || b.attributes('aria-label') === key)
      expect(named).toHaveLength(1)
      await named[0]?.trigger('click')
    }
  }
  return { pad, press, dots: () => pad.get('[role=img]').attributes('aria-label') }
}

it('hands over the code with the sixth digit, once', async () => {
  const { pad, press, dots } = openPad()
  await press('1', '2', '9', '刪除', '3', '4', '5')
  expect([dots(), pad.emitted('filled')]).toEqual(['5 / 6', undefined])
  await press('0', '7')
  expect([dots(), pad.emitted('filled')]).toEqual(['6 / 6', [['123450']]])
})

it('keeps a refused code and its error until a digit is deleted', async () => {
  const { pad, press, dots } = openPad({ modelValue: '123456', warning: 'PIN 碼錯誤' })
  expect(pad.get('[role=alert]').text()).toBe('PIN 碼錯誤')
  await press('7')
  expect([dots(), pad.get('[role=alert]').text()]).toEqual(['6 / 6', 'PIN 碼錯誤'])
  await press('刪除')
  expect([dots(), pad.get('[role=alert]').text()]).toEqual(['5 / 6', ''])
})

it('ignores every key while the code is being checked', async () => {
  const { pad, press } = openPad({ modelValue: '123', busy: true })
  await press('4', '刪除', '取消')
  expect(pad.emitted()).not.toHaveProperty('update:modelValue')
  expect(pad.emitted()).not.toHaveProperty('cancel')
})
