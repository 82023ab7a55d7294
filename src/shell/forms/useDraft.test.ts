import { expect, it, vi } from 'vitest'
import { ref } from 'vue'
import { clearMemberState } from '@/backend/store/state'
import type { PageEvent } from '../page/usePageEvents'
import { useDraft } from './useDraft'

let leave: (event: PageEvent) => unknown
vi.mock('../page/usePageEvents', () => ({
  usePageEvents: ({ pageBeforeOut }: { pageBeforeOut: typeof leave }) => (leave = pageBeforeOut),
}))

const open = () => useDraft('visitor', () => ref(''))

it('keeps what was typed while other pages cover the form', () => {
  open()[0].value = '王小明'
  leave({ direction: 'forward' })
  expect(open()[0].value).toBe('王小明')
})

it.each([
  ['the user has gone back', () => leave({ direction: 'backward' })],
  ['the form was sent', () => open()[1]()],
  ['the member has signed out', clearMemberState],
])('starts afresh after %s', (_, end) => {
  open()[0].value = '王小明'
  end()
  expect(open()[0].value).toBe('')
})
