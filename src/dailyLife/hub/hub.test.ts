/*
 * Checks how tools are grouped into sections, and how shortcut changes are queued, merged and
 * undone. The endpoints and dialogs are mocked: `serve` plays a server that remembers the last
 * saved list, and `sent` shows each save as its joined ids. The shortcut state lives in the
 * module, so it is cleared before each test.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { resourceCUResourceKeep, resourceGetResourceKeep, type Resource } from '@/backend/endpoints/dailyLife'
import { refusalWith, responseWith } from '@/backend/fakeBackEnd'
import { clearMemberState } from '@/backend/store/state'
import { $alert, $showToast } from '@/shell/dialogs/dialogs'
import { buildSections, findSection } from './toolSections'
import { commonIdList, loadShortcuts, updateCommon } from './shortcuts'

vi.mock('@/backend/endpoints/dailyLife')
vi.mock('@/shell/dialogs/dialogs')

const tool = (id: number, type: number | string = 2) => ({ id, type, title: `工具${id}` }) as Resource

it('leaves out empty types, and counts the hidden shortcut section in positions', () => {
  const types = [1, 3, 4, 8].map((id) => ({ id, name: `類${id}` }))
  // Type 3 has no tools and drops out. Type 1 takes position 0 although it is hidden, so types 4
  // and 8 get 1 and 2.
  const sections = buildSections(types, [tool(1, 8), tool(2, '4'), tool(3, 1)])
  expect(sections.map(({ position, title }) => `${position} ${title}`)).toEqual(['1 類4', '2 類8'])
  const links = [{ tabNum: '2' }, { tabNum: '2', typeId: '4' }, { tabNum: 'no', typeId: '3' }, { tabNum: '0' }]
  expect(links.map((link) => findSection(sections, link)?.title)).toEqual(['類8', '類4', undefined, undefined])
})

describe('shortcuts', () => {
  const [read, save] = [vi.mocked(resourceGetResourceKeep), vi.mocked(resourceCUResourceKeep)]
  /** The host keeps what it is sent. */
  function serve(...ids: number[]) {
    read.mockResolvedValue(responseWith(ids.map((id) => tool(id))))
    save.mockImplementation(({ idList }) => {
      // Later reads return the saved list, as `saveChanges` reads before it writes.
      serve(...idList.map(Number))
      return Promise.resolve(responseWith(null))
    })
  }
  const sent = () => save.mock.calls.map(([{ idList }]) => idList.join())

  beforeEach(() => {
    vi.resetAllMocks()
    clearMemberState()
    save.mockResolvedValue(responseWith(null))
  })

  it('are never saved before the list has been read', async () => {
    read.mockRejectedValue(refusalWith())
    await expect(loadShortcuts()).rejects.toThrow()
    await updateCommon(tool(9))
    expect([sent(), commonIdList()]).toEqual([[], []])
    serve(1, 2)
    // The failed load left the list unread, so this call loads it first and then puts 9 in front
    // of 1 and 2.
    await updateCommon(tool(9))
    expect([sent(), localStorage.getItem('easyLike')]).toEqual([['9,1,2'], '["9","1","2"]'])
  })

  it('are saved one request at a time, with the latest list', async () => {
    serve(1)
    await loadShortcuts()
    let finish = () => {}
    save.mockReturnValueOnce(
      new Promise((resolve) => {
        finish = () => {
          serve(2, 1)
          resolve(responseWith(null))
        }
      }),
    )
    void updateCommon(tool(2))
    await vi.waitFor(() => expect(sent()).toEqual(['2,1']))
    const later = [updateCommon(tool(3)), updateCommon(tool(1))]
    // Lets pending promise callbacks run, so a second request that didn't wait for the first would
    // show up here.
    await new Promise((resolve) => setTimeout(resolve))
    expect([sent(), commonIdList()]).toEqual([['2,1'], ['3', '2']])
    finish()
    await Promise.all(later)
    // One request carries both later changes, the added 3 and the removed 1. The last job in the
    // queue finds nothing left to save.
    expect(sent()).toEqual(['2,1', '3,2'])
  })

  it('keep what another phone has changed, up to ten', async () => {
    serve(1, 2)
    await loadShortcuts()
    // The server's list changes after the load. The save reads it again and adds 9 to 1 and 3, so
    // the other phone's removal of 2 is kept.
    serve(1, 3)
    await updateCommon(tool(9))
    serve(1, 2, 3, 4, 5, 6, 7, 8, 9, 10)
    // The local list has only three ids and passes the first limit check. The read before the save
    // finds ten, so the addition is dropped with an alert and nothing is sent.
    await updateCommon(tool(11))
    expect([sent(), commonIdList()]).toEqual([['9,1,3'], ['1', '2', '3', '4', '5', '6', '7', '8', '9', '10']])
    expect($alert).toHaveBeenCalledOnce()
  })

  it('change back when the save is refused', async () => {
    serve(1)
    save.mockRejectedValue(refusalWith())
    await updateCommon(tool(2))
    expect(commonIdList()).toEqual(['1'])
    expect($showToast).toHaveBeenCalledOnce()
  })

  it('stop at ten', async () => {
    serve(1, 2, 3, 4, 5, 6, 7, 8, 9, 10)
    // The first 11 is refused, removing 5 makes room, and the second 11 fits.
    for (const id of [11, 5, 11]) await updateCommon(tool(id))
    expect($alert).toHaveBeenCalledOnce()
    expect(sent()).toEqual(['1,2,3,4,6,7,8,9,10', '11,1,2,3,4,6,7,8,9,10'])
  })

  it("aren't passed on to the next member", async () => {
    // The member signs out while the list is being read, so the ids that arrive are dropped and
    // the change is never queued.
    read.mockImplementation(() => (clearMemberState(), Promise.resolve(responseWith([tool(1)]))))
    await updateCommon(tool(2))
    expect([sent(), commonIdList()]).toEqual([[], []])
  })
})
