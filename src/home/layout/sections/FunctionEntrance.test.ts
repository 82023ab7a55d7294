/*
 * Mounts the entrances with a faked back end and counts the `.new` marks that they draw. The faked
 * answer lists the badges; the captured page handler lets a test play the user's return to the
 * page, after which the marks must follow a new answer.
 */
import { enableAutoUnmount, flushPromises, mount } from '@vue/test-utils'
import { afterEach, expect, it, vi } from 'vitest'
import { ref } from 'vue'
import { fakeBackEnd, success } from '@/backend/fakeBackEnd'
import { useAppStore } from '@/backend/store/appStore'
import { cacheModeKey } from '../records'
import FunctionEntrance from './FunctionEntrance.vue'

/**
 * The mock factory below is moved above the imports, so the object it writes to has to be hoisted
 * as well.
 */
const page = vi.hoisted(() => ({ enter: () => {} }))
vi.mock('@/shell/page/usePageEvents', () => ({
  usePageEvents(handlers?: { pageBeforeIn: () => void }) {
    if (handlers) page.enter = handlers.pageBeforeIn
    return { isInFront: ref(true) }
  },
}))
enableAutoUnmount(afterEach)

it.each(['Lobby', 'MyCommunity'])('drops the mark "%s" once the user has been there', async (Name) => {
  vi.spyOn(useAppStore(), 'comInfo', 'get').mockReturnValue([{ id: 'c1' }] as never)
  // The handler reads this on each request, so changing it later changes the next answer.
  let HasBadge = true
  fakeBackEnd({ '/v4/InformationPatch/CommunityTools': () => success({ Badges: [{ Name, HasBadge }] }) })
  const entrances = mount(FunctionEntrance, {
    props: { section: {} },
    global: { provide: { [cacheModeKey as symbol]: ref(false) } },
  })
  await flushPromises()
  expect(entrances.findAll('.new')).toHaveLength(1)

  HasBadge = false
  page.enter()
  await flushPromises()
  expect(entrances.findAll('.new')).toHaveLength(0)
})

it('shows the marks of another community’s entrances at once, also while there is news in one’s own', async () => {
  vi.spyOn(useAppStore(), 'comInfo', 'get').mockReturnValue([{ id: 'c1' }] as never)
  // Set before mounting, so that neither of the two badges may be swallowed by it.
  useAppStore().myCommunityUnread = true
  const Badges = ['MyCommunity', 'HomeService'].map((Name) => ({ Name, HasBadge: true }))
  fakeBackEnd({ '/v4/InformationPatch/CommunityTools': () => success({ Badges }) })
  const entrances = mount(FunctionEntrance, {
    props: { section: {} },
    global: { provide: { [cacheModeKey as symbol]: ref(false) } },
  })
  await flushPromises()
  expect(entrances.findAll('.new')).toHaveLength(2)
})
