import { mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { defineComponent, h, nextTick, ref } from 'vue'
import AppPopup from './AppPopup.vue'
import BottomSheet from './BottomSheet.vue'

vi.mock('framework7-vue', () => {
  const modal = defineComponent(
    (_, { slots }) =>
      () =>
        h('section', slots.default?.()),
  )
  return { f7: { sheet: { get: () => undefined } }, f7Sheet: modal, f7Popup: modal }
})

it.each([
  ['sheet', BottomSheet],
  ['popup', AppPopup],
])('content can appear in front of an open %s, which still goes with its page', async (_, modal) => {
  const [hasLoaded, isNeeded] = [ref(false), ref(true)]
  const render = () => [
    hasLoaded.value ? h('p') : null,
    isNeeded.value ? h(modal, { title: '選擇日期', opened: true, class: 'dates' }) : null,
  ]
  const page = mount(() => h('main', render()), { attachTo: document.body })
  document.body.append(page.get('section.dates').element) // as framework7 does
  hasLoaded.value = true
  await nextTick()
  expect(page.find('p').exists()).toBe(true)
  isNeeded.value = false
  await nextTick()
  expect(document.querySelector('section')).toBeNull()
})
