/*
 * Mounts the field and checks what a person and a screen reader get from it: the label, the note,
 * the error, the cleaned text, the counter and the hidden password. The error tests use a parent
 * that holds both the text and the warning, because typing has to clear a warning that the parent
 * has set.
 */
import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { h, nextTick, ref } from 'vue'
import TextField from './TextField.vue'

/**
 * Both refs are read in the render function, so what the field emits returns to it as props.
 */
function fieldWith(warningAtFirst: string) {
  const text = ref('0912')
  const warning = ref(warningAtFirst)
  const field = mount(() =>
    h(TextField, {
      label: '手機號碼',
      note: '住戶本人',
      modelValue: text.value,
      warning: warning.value,
      'onUpdate:modelValue': (typed: string) => (text.value = typed),
      'onUpdate:warning': (reason: string) => (warning.value = reason),
    }),
  )
  return { field, text, warning }
}

it('ties the reason to the control and clears it as soon as the person types', async () => {
  const { field, text, warning } = fieldWith('請輸入正確格式')
  const input = field.get('input')
  // Looks up the text behind each id, in the order in which it is read out. `get` throws if an id
  // points to no element.
  const described = () =>
    input
      .attributes('aria-describedby')
      ?.split(' ')
      .map((id) => field.get(`[id="${id}"]`).text())

  expect(field.get('label').attributes('for')).toBe(input.attributes('id'))
  expect(input.attributes('aria-invalid')).toBe('true')
  expect(field.get('[role=alert]').text()).toBe('請輸入正確格式')
  expect(described()).toEqual(['住戶本人', '請輸入正確格式'])

  await input.setValue('0912345678')
  expect([text.value, warning.value]).toEqual(['0912345678', ''])
  expect(input.attributes('aria-invalid')).toBeUndefined()
  expect(field.find('[role=alert]').exists()).toBe(false)
  expect(described()).toEqual(['住戶本人'])
})

it('shows the same reason again when the next try fails too', async () => {
  const { field, warning } = fieldWith('請輸入正確格式')
  await field.get('input').setValue('09')
  // Typing has emptied the warning, so the same text is a change again. Had it stayed, Vue would
  // see an equal value and render nothing.
  warning.value = '請輸入正確格式'
  await nextTick()
  expect(field.get('[role=alert]').text()).toBe('請輸入正確格式')
})

it('keeps the caret in its place when the typed text is cleaned', async () => {
  const field = mount(TextField, { props: { label: '手機條碼', clean: (text: string) => text.toUpperCase() } })
  const input = field.get('input')
  input.element.value = '/ABxC'
  // The caret stands behind the x, with the C still after it. Writing a changed value to an input
  // moves the caret to the end, here 5, so the field has to put it back to 4.
  input.element.setSelectionRange(4, 4)
  await input.trigger('input')
  expect([input.element.value, input.element.selectionStart]).toEqual(['/ABXC', 4])
})

it('counts what is left, and hides a secret until asked', async () => {
  const note = mount(TextField, { props: { label: '備註', multiline: true, maxlength: 30, counter: '限30字元/餘' } })
  await note.get('textarea').setValue('放在管理室')
  // Five characters of 30 are used, which leaves 25.
  expect(note.text()).toContain('限30字元/餘25')

  const password = mount(TextField, { props: { label: '密碼', secret: true } })
  expect(password.get('input').attributes('type')).toBe('password')
  await password.get('button').trigger('click')
  expect(password.get('input').attributes('type')).toBe('text')
  expect(password.get('button').text()).toBe('隱藏')
})
