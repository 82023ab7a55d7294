import { $firebaseLogEvent } from '@/base/analytics'
import { storePlain } from '@/base/storage'
import { resourceCUResourceKeep, resourceGetResourceKeep, type Resource } from '@/backend/endpoints/dailyLife'
import { listFrom, LostWrite } from '@/backend/http'
import { memberRef, onSignOut } from '@/backend/store/state'
import { $alert, $showToast } from '@/shell/dialogs/dialogs'
import { reloadToCheck } from '@/shell/dialogs/lostResponse'
import { t } from './texts'

const maxShortcuts = 10

interface Change {
  id: string
  title: string
  isAdded: boolean
}

const applyChanges = (ids: string[], changes: Change[]) =>
  changes.reduce((list, { id, isAdded }) => [...(isAdded ? [id] : []), ...list.filter((other) => other !== id)], ids)

const savedIds = memberRef<string[]>([])
const unsaved = memberRef<Change[]>([])
/** Nothing is changed until the list has been read. */
const isLoaded = memberRef(false)

/** The ids of the member's shortcuts, newest first, with the changes that are still being saved. */
export const commonIdList = () => applyChanges(savedIds.value, unsaved.value)
export const isLike = ({ id }: Resource) => commonIdList().includes(String(id))

let session = 0
onSignOut(() => session++)
let queue: Promise<unknown> = Promise.resolve()

/** Runs loads and saves one at a time, and drops those of a member who has signed out. */
function enqueue(job: (isSameMember: () => boolean) => Promise<void>) {
  const queuedIn = session
  const isSameMember = () => session === queuedIn
  const done = queue.then(() => (isSameMember() ? job(isSameMember) : undefined))
  queue = done.catch(() => undefined)
  return done
}

const readIds = async () => listFrom(await resourceGetResourceKeep()).map(({ id }) => String(id))

export function loadShortcuts() {
  isLoaded.value = false
  return enqueue(async (isSameMember) => {
    const ids = await readIds()
    if (!isSameMember()) return
    savedIds.value = ids
    isLoaded.value = true
  })
}

/** A save replaces the server's whole list, which another phone may have changed, so it is read first. */
async function saveChanges(isSameMember: () => boolean) {
  if (!unsaved.value.length) return
  try {
    const ids = await readIds()
    if (!isSameMember()) return
    savedIds.value = ids
    const changes = unsaved.value
    const idList = commonIdList()
    if (idList.length > Math.max(maxShortcuts, ids.length)) {
      unsaved.value = []
      return $alert(t('ZoduzavoList.FavoriteReachUpperLimit'))
    }
    await resourceCUResourceKeep({ idList })
    if (!isSameMember()) return
    savedIds.value = idList
    unsaved.value = unsaved.value.slice(changes.length)
    for (const { isAdded, title } of changes)
      void $firebaseLogEvent('zoduzavo', `${isAdded ? 'select' : 'deselect'}_${title}`)
  } catch (error) {
    if (!isSameMember()) return
    unsaved.value = []
    if (error instanceof LostWrite) void reloadToCheck()
    else $showToast(t('ZoduzavoList.FavoriteSaveError'))
  }
  storePlain('easyLike', commonIdList())
}

/** Adds or removes a shortcut. The heart changes at once, and changes back if the save fails. */
export async function updateCommon(tool: Resource) {
  const isAdded = !isLike(tool)
  if (!isLoaded.value) await loadShortcuts().catch(() => $showToast(t('ZoduzavoList.FavoriteSaveError')))
  if (!isLoaded.value || isAdded === isLike(tool)) return
  if (isAdded && commonIdList().length >= maxShortcuts) return $alert(t('ZoduzavoList.FavoriteReachUpperLimit'))
  unsaved.value = [...unsaved.value, { id: String(tool.id), title: tool.title, isAdded }]
  await enqueue(saveChanges)
}
