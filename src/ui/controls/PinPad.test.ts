/*
 * Drives the pad by its buttons, its keydown events and its props, and reads the outcome from the
 * status text, the alert and the emitted events. The pads are mounted without a model listener, so
 * the typed code has to be kept by the pad itself.
 */
import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import PinPad from './PinPad.vue'

function openPad(props: { modelValue?: string; warning?: string; busy?: boolean } = {}) {
  const pad = mount(PinPad, { props })
  const press = async (...keys: string[]) => {
    for (const key of keys) {
      const named = pad.findAll('button').filter((b) => b.text() === key || b.attributes('aria-label') === key)
      // A key name has to fit exactly one button by text or label, or the test fails here and not
      // at a later count.
      expect(named).toHaveLength(1)
      await named[0]?.trigger('click')
    }
  }
  return { pad, press, dots: () => pad.get('[role=status]').text().match(/\d/g)?.join(' / ') }
}

it('hands over the code with the sixth digit, once', async () => {
  const { pad, press, dots } = openPad()
  // 刪除 takes back the 9, which leaves 12345.
  await press('1', '2', '9', '刪除', '3', '4', '5')
  expect([dots(), pad.emitted('filled')]).toEqual(['5 / 6', undefined])
  await press('0')
  expect([dots(), pad.emitted('filled')]).toEqual(['6 / 6', [['123450']]])
})

it('keeps a refused code and its error until the next key, and a digit starts afresh', async () => {
  const refused = { modelValue: '123456', warning: 'PIN 碼錯誤' }
  for (const [key, expected] of [
    ['7', '1 / 6'],
    ['刪除', '5 / 6'],
  ] as const) {
    // Needs a new pad for each key, as the first key already clears the refusal.
    const { pad, press, dots } = openPad(refused)
    expect([dots(), pad.get('[role=alert]').text()]).toEqual(['6 / 6', 'PIN 碼錯誤'])
    await press(key)
    expect([dots(), pad.get('[role=alert]').text()]).toEqual([expected, ''])
  }
})

it('ignores every key while the code is being checked', async () => {
  const { pad, press } = openPad({ modelValue: '123', busy: true })
  await press('4', '刪除', '取消')
  expect(pad.emitted()).not.toHaveProperty('update:modelValue')
  expect(pad.emitted()).not.toHaveProperty('cancel')
})

it('takes digits from a keyboard', async () => {
  const { pad, dots } = openPad()
  // Backspace removes the 2, `a` and Tab add nothing, so 1 and 3 remain.
  for (const key of ['1', '2', 'a', 'Backspace', '3', 'Tab']) await pad.trigger('keydown', { key })
  expect(dots()).toBe('2 / 6')
})
