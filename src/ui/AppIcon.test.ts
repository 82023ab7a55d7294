/*
 * Mounts the icon component with a name or an imported component and checks the svg that comes
 * out.
 */
import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import Bolt from '~icons/tabler/bolt'
import AppIcon from './AppIcon.vue'
import type { Icon } from './icons'

const drawing = (name: Icon) => mount(AppIcon, { props: { name, size: 20 } }).get('svg')

it('draws a listed name or an imported component, in the given size', () => {
  expect(drawing('check').find('path').exists()).toBe(true)
  // Only the inside is compared, as size and `aria-hidden` sit on the svg itself.
  expect(drawing(Bolt).element.innerHTML).toBe(mount(Bolt).element.innerHTML)
  expect(drawing(Bolt).attributes()).toMatchObject({ style: 'font-size: 20px;', 'aria-hidden': 'true' })
})
