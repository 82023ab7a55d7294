import { computed, shallowRef } from 'vue'
import { getDiscussionShareSettings, putDiscussionShareSettings, type ShareSettings } from '@/backend/endpoints/account'
import { dataOf, LostWrite } from '@/backend/http'
import { reloadToCheck } from '@/shell/dialogs/lostResponse'
import { useLoad } from '@/shell/page/useLoad'

async function getShareSettings(): Promise<ShareSettings> {
  const { HideMemberInformation, FloorTagNotificationEnabled, ReplyNotificationEnabled, ReactNotificationEnabled } =
    dataOf(await getDiscussionShareSettings())
  return { HideMemberInformation, FloorTagNotificationEnabled, ReplyNotificationEnabled, ReactNotificationEnabled }
}

/** Every save sends all four values. Another phone may have changed the others. */
export function useShareSettings() {
  const { data: saved, waiting, failure, load, readNow } = useLoad<ShareSettings | null>(getShareSettings, null)
  const pending = shallowRef<Partial<ShareSettings>[]>([])
  const settings = computed(
    () => saved.value && pending.value.reduce<ShareSettings>((all, next) => ({ ...all, ...next }), saved.value),
  )
  let queue = Promise.resolve<boolean | 'unknown'>(true)

  async function save(change: Partial<ShareSettings>) {
    try {
      await readNow()
      if (!saved.value) return false
      const next = { ...saved.value, ...change }
      await putDiscussionShareSettings(next)
      saved.value = next
      return true
    } catch (failure) {
      if (!(failure instanceof LostWrite)) return false
      void reloadToCheck()
      await load() // the next change is saved together with what the host has now
      return 'unknown'
    } finally {
      pending.value = pending.value.slice(1)
    }
  }

  /** Shows the change at once, and undoes it if it can't be saved. Changes are saved one after the other. */
  function updateSharedSetting(change: Partial<ShareSettings>) {
    pending.value = [...pending.value, change]
    return (queue = queue.then(() => save(change)))
  }

  return { settings, waiting, failure, load, updateSharedSetting }
}
