/*
 * Takes a sheet and a popup through what framework7 does to a modal, with its components swapped
 * for a bare `section`. The tests play framework7's part themselves: they move the element in the
 * document, or emit its close and closed events in a chosen order. They then check the page around
 * the modal, or whether `opened` changed.
 */
import { mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { defineComponent, h, nextTick, ref } from 'vue'
import { pageCovered } from '../layout/pageInjections'
import AppPopup from './AppPopup.vue'
import BottomSheet from './BottomSheet.vue'

vi.mock('framework7-vue', () => {
  // Declares no props, so the `opened` it is given stays in `$attrs`, where a later test reads it.
  const modal = defineComponent({
    name: 'FakeModal',
    setup:
      (_, { slots }) =>
      () =>
        h('section', slots.default?.()),
  })
  return { f7: { loadModule: () => undefined, sheet: { get: () => undefined } }, f7Sheet: modal, f7Popup: modal }
})

const modals = [
  ['sheet', BottomSheet],
  ['popup', AppPopup],
] as const

it.each(modals)('content can appear in front of an open %s', async (_, modal) => {
  const hasLoaded = ref(false)
  // Vue inserts the paragraph before the modal's root element. If that root had been carried off
  // to the body, it would no longer be a child of `main` and the insertion would fail.
  const page = mount(() => h('main', [hasLoaded.value ? h('p') : null, h(modal, { title: '選擇日期', opened: true })]))
  document.body.append(page.get('section').element) // as framework7 does
  hasLoaded.value = true
  await nextTick()
  expect(page.find('p').exists()).toBe(true)
})

it.each(modals)('other content can replace a %s that was open', async (_, modal) => {
  const isNeeded = ref(true)
  const content = () => (isNeeded.value ? h(modal, { title: '選擇日期', opened: true }) : h('p'))
  const page = mount(() => h('main', h(defineComponent(() => content))))
  const { element } = page.get('section')
  element.parentElement?.append(element) // as framework7 does with a closed modal
  isNeeded.value = false
  await nextTick()
  expect(page.html()).toBe('<main>\n  <p></p>\n</main>')
})

it.each(modals)('a %s returns with its page, unless its user closed it just before', async (kind, modal) => {
  const isCovered = ref(false)
  const onUpdate = vi.fn()
  const page = mount(modal, {
    props: { title: '選擇日期', opened: true, 'onUpdate:opened': onUpdate },
    global: { provide: { [pageCovered]: isCovered } },
  })
  const framework7 = page.getComponent({ name: 'FakeModal' }).vm
  // The page is covered before the close event, so `onClose` leaves `opened` true, and neither an
  // update nor "closed" may reach the parent.
  isCovered.value = true
  framework7.$emit(`${kind}:close`)
  framework7.$emit('update:opened', false)
  framework7.$emit(`${kind}:closed`)
  await nextTick()
  expect([onUpdate.mock.calls, page.emitted('closed')]).toEqual([[], undefined])

  // Now the close comes first, while the page is in front, so it counts as the user's and the
  // covering that follows can't undo it.
  isCovered.value = false
  framework7.$emit(`${kind}:close`)
  isCovered.value = true
  framework7.$emit('update:opened', false)
  expect(onUpdate).toHaveBeenCalledWith(false)
})

it.each(modals)('a %s that is opened again while it slides out comes back afterwards', async (kind, modal) => {
  const page = mount(modal, { props: { title: '選擇日期', opened: true } })
  const framework7 = page.getComponent({ name: 'FakeModal' })
  const isOpen = () => framework7.vm.$attrs.opened
  // `useModal` opens only a tick after mounting, so the first render still passes false.
  await vi.waitFor(() => expect(isOpen()).toBe(true))
  framework7.vm.$emit(`${kind}:close`)
  expect(page.emitted('update:opened')).toEqual([[false]])
  await page.setProps({ opened: false })
  await page.setProps({ opened: true })
  // `opened` is true again, but `isSlidingOut` holds the modal back until the closed event.
  expect(isOpen()).toBe(false)
  framework7.vm.$emit(`${kind}:closed`)
  await nextTick()
  expect(isOpen()).toBe(true)
})

it('a popup that closes at once, as at a sign-out, tells that it has closed', async () => {
  const isOpen = ref(true)
  const onClosed = vi.fn()
  const setOpen = (value: boolean) => (isOpen.value = value)
  const page = mount(() =>
    h(AppPopup, { title: '領取優惠券', opened: isOpen.value, 'onUpdate:opened': setOpen, onClosed }),
  )
  const framework7 = page.getComponent({ name: 'FakeModal' }).vm
  // Both events come in the same tick, before the parent has rendered `opened` as false.
  framework7.$emit('popup:close')
  framework7.$emit('popup:closed')
  await nextTick()
  await nextTick()
  expect(onClosed).toHaveBeenCalledOnce()
})

it('a sheet closes with the popup that contains it', async () => {
  const isFormOpen = ref(true)
  const isListOpen = ref(true)
  const list = () => h(BottomSheet, { title: '縣市', opened: isListOpen.value, 'onUpdate:opened': setListOpen })
  const setListOpen = (isOpen: boolean) => (isListOpen.value = isOpen)
  mount(() => h(AppPopup, { title: '新增地址', opened: isFormOpen.value }, list))
  await nextTick()
  // The sheet sits in the popup's slot, so it injects the popup's `opened` and sets its own to
  // false.
  isFormOpen.value = false
  await nextTick()
  expect(isListOpen.value).toBe(false)
})
