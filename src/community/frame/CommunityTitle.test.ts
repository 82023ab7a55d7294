/*
 * Mounts the community title with made-up badge totals and checks the rows, the choice and the
 * dot. The totals go in as a prop, but the communities come from the shared app store, whose
 * `selectedCommunity` also shows what a tap did.
 */
import { mount } from '@vue/test-utils'
import { beforeEach, expect, it, vi } from 'vitest'
import type { CommunityBadge } from '@/backend/endpoints/communities'
import { useAppStore } from '@/backend/store/appStore'
import './CommunitySelector.vue' // loading it later can take too long on a busy machine
import CommunityTitle from './CommunityTitle.vue'

vi.mock('@/shell/dialogs/dialogs')

const store = useAppStore()
const badge = (Id: CommunityBadge['Id'], BadgeTotal: number, OverLimit = false) => ({ Id, BadgeTotal, OverLimit })
/**
 * The stub renders the sheet's slot in place, so that the rows can be found inside the wrapper.
 */
const show = (badges: CommunityBadge[] | null) =>
  mount(CommunityTitle, { props: { badges }, global: { stubs: { BottomSheet: { template: '<div><slot /></div>' } } } })
const rowsOf = (title: ReturnType<typeof show>) => title.findAll('.list-row').map((row) => row.text())

beforeEach(() => {
  store.comInfo = ['甲', '乙', '丙'].map((community, index) => ({
    id: String(index + 1),
    community,
    default_community: index === 0,
  }))
})

// Community 3 has no badge entry, so its row is refused and the choice stays on 1. `OverLimit`
// puts the plus after the 3.
it('shows the counts of other communities, and refuses those without the tool', async () => {
  const title = show([badge('1', 5), badge(2, 3, true)])
  await vi.waitFor(() => expect(rowsOf(title)).toEqual(['甲您的現居社區', '乙3+', '丙社區功能未開啟']))
  await title.findAll('.list-row')[2]?.trigger('click')
  expect(store.selectedCommunity?.id).toBe('1')
})

it('lets every community be chosen while the counts are missing', async () => {
  const title = show(null)
  await vi.waitFor(() => expect(rowsOf(title)).toHaveLength(3))
  await title.findAll('.list-row')[2]?.trigger('click')
  expect(store.selectedCommunity?.id).toBe('3')
})

// Community 1's own total of 5 gives no dot, nor does a total of 0 for community 2.
it('has a dot only for news in another community, and no button with one community', () => {
  const hasDot = (...badges: CommunityBadge[]) => show(badges).find('.dot').exists()
  expect([hasDot(badge(1, 5), badge('2', 0)), hasDot(badge('2', 1))]).toEqual([false, true])
  store.comInfo = store.comInfo?.slice(0, 1) ?? null
  expect([show(null).text(), show(null).find('button').exists()]).toEqual(['甲', false])
})
