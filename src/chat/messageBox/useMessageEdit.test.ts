/*
 * Chooses a whole list in the edit mode, lets one more message come in, and checks that removing
 * or reading spares it. The fake back end keeps twelve messages in `box` and hands them out in
 * pages of ten. Reading takes messages out of `box` just as removing does, so one check fits both
 * actions. A second round, with no newcomer, has to empty the box.
 */
import { expect, it, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import { updateDeviceRecord } from '@/base/deviceRecord'
import { fakeBackEnd } from '@/backend/fakeBackEnd'
import { useAppStore } from '@/backend/store/appStore'
import { $confirm } from '@/shell/dialogs/dialogs'
import { useInbox } from './useInbox'
import { useMessageEdit } from './useMessageEdit'

vi.mock('@/shell/dialogs/dialogs')

/**
 * A higher id means a later time: message 1 is of January 11, message 12 of January 22.
 */
const message = (Id: number) => ({ Id, HasRead: false, PushingTime: `2027-01-${Id + 10} 08:00:00`, Message: {} })

it.each(['deleteMessage', 'readMessage'] as const)('%s spares what has come since all were chosen', async (act) => {
  const future = new Date(Date.now() + 3_600_000).toISOString()
  updateDeviceRecord({ code: 'DEVICECODE000001', AuthorizationToken: 'token', time: future })
  useAppStore().onLineType = 1
  vi.mocked($confirm).mockResolvedValue(true)
  /** Those that are neither read nor removed, the newest first. */
  let box = Array.from({ length: 12 }, (_, index) => message(12 - index))
  const isMeant = (body: string, Id: number) =>
    (JSON.parse(body) as { NotificationIds: number[] }).NotificationIds.includes(Id)
  const takeSome = ({ body }: { body: string }) => {
    box = box.filter(({ Id }) => !isMeant(body, Id))
    return { body: '' }
  }
  const takeAll = () => {
    box = []
    return { body: '' }
  }
  fakeBackEnd({
    '/Visit': () => ({ body: { Notices: box.slice(0, 10), News: [], Sharings: [], UnreadCount: { Notice: 12 } } }),
    '/LoadNotices'({ body }) {
      const { BeforeDateTime: before } = JSON.parse(body) as { BeforeDateTime: string }
      return { body: box.filter(({ PushingTime }) => !before || PushingTime < before).slice(0, 10) }
    },
    '/CountUnread': () => ({ body: { Notice: box.length } }),
    '/RemoveAllNotices': takeAll,
    '/ReadAllNotices': takeAll,
    '/RemoveNotices': takeSome,
    '/BulkReadNotification': takeSome,
  })
  // The scope lets the composable run outside a component, and stopping it at the end ends its
  // effects.
  const scope = effectScope()
  const inbox = useInbox()
  await inbox.loadAll()
  const edit = scope.run(() => useMessageEdit(inbox, { tab: ref('notices'), opened: ref(true) }))
  edit?.selectAll()
  // Message 13 is now with the host but not in the loaded list, and it is newer than any row there
  // was when all were chosen.
  box = [message(13), ...box]
  await edit?.[act]()
  // Messages 1 and 2 were never loaded, being on the second page, yet they belong to the whole
  // list and must be gone as well.
  expect(box.map(({ Id }) => Id)).toEqual([13])

  // The second round loads message 13, so this time choosing all includes it.
  edit?.reset()
  await inbox.loadAll()
  edit?.selectAll()
  await edit?.[act]()
  expect(box).toEqual([])
  scope.stop()
})
