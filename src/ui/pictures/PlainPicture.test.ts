import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { nextTick } from 'vue'
import { reconnections } from '../status/retryOnReconnect'
import { missingPicture } from './missingPicture'
import PlainPicture from './PlainPicture.vue'

it('tries again when the network returns', async () => {
  const picture = mount(PlainPicture, { props: { src: 'a.png' } })
  await picture.trigger('error')
  expect(picture.attributes('src')).toBe(missingPicture)
  reconnections.value++
  await nextTick()
  expect(picture.attributes('src')).toBe('a.png')
})
