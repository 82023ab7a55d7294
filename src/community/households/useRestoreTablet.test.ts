/*
 * Covers restoring households from the choice to the report: the order in which they are shown, a
 * failed attempt followed by a successful one, and a community list that can't be loaded
 * afterwards. The dialogs are mocked, so the tests count their calls.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { fakeBackEnd, refused, success } from '@/backend/fakeBackEnd'
import { $alert, $confirm, $errorAlert } from '@/shell/dialogs/dialogs'
import { byCommunity } from './householdChoice'
import { useRestoreTablet } from './useRestoreTablet'

vi.mock('@/shell/dialogs/dialogs')

const row = (com_id: string, tablet_id: number) => ({ com_id, community: `社區 ${com_id}`, tablet_id, tablet_note: '' })
const rows = [row('21021001', 3), row('16051002', 1), row('21021001', 2)]

it('shows the households by community, the oldest community first', () => {
  // The communities are sorted, but the households within one keep the order of the rows, hence 3
  // before 2.
  expect(byCommunity(rows).map(({ id, households }) => [id, households.map(({ tablet_id }) => tablet_id)])).toEqual([
    ['16051002', [1]],
    ['21021001', [3, 2]],
  ])
})

it('brings over what is chosen, and stays open with the choice when that fails', async () => {
  const onRestored = vi.fn()
  const { chosen, submit } = useRestoreTablet({ rows, isQuiet: false, onRestored })
  // Chosen in the reverse of the expected order: the request below still lists 16051002 before
  // 21021001. The filter only narrows the type, as an indexed row may be undefined.
  chosen.value = [rows[2], rows[1]].filter((row) => row !== undefined)

  fakeBackEnd({ apiLoginTabletReturn: () => refused(500001, 500) })
  await submit()
  expect($errorAlert).toHaveBeenCalledOnce()
  expect(onRestored).not.toHaveBeenCalled()

  const communities = [{ id: '16051002', community: '社區', default_community: true }]
  const { to } = fakeBackEnd({
    apiLoginTabletReturn: () => success(null),
    GetUserCommunityList: () => success(communities),
  })
  // Submits without choosing again, so the request body proves that the failed attempt kept the
  // choice.
  await submit()
  await flushPromises()
  const val = [
    { comId: '16051002', tabletId: 1 },
    { comId: '21021001', tabletId: 2 },
  ]
  expect(JSON.parse(to('apiLoginTabletReturn')[0]?.body ?? '')).toEqual({ val })
  expect(onRestored).toHaveBeenCalledOnce()
  // The reloaded list has one community, so the result is a plain alert and not the question about
  // changing the default.
  expect([vi.mocked($alert).mock.calls.length, vi.mocked($confirm).mock.calls.length]).toEqual([1, 0])
})

it('reports households as restored even if their list fails to load', async () => {
  // The mocked dialogs keep their calls from the previous test, which would spoil the counts here.
  vi.clearAllMocks()
  const onRestored = vi.fn()
  const { submit } = useRestoreTablet({ rows, isQuiet: false, onRestored })
  fakeBackEnd({
    apiLoginTabletReturn: () => success(null),
    GetUserCommunityList: () => refused(500001, 500),
  })
  await submit()
  expect($errorAlert).not.toHaveBeenCalled()
  expect(onRestored).toHaveBeenCalledOnce()
})
