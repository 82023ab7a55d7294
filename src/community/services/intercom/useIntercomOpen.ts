import { ref, watch } from 'vue'
import { listOf } from '@/base/data'
import { communityMainServiceCommunitiesServiceBadge } from '@/backend/endpoints/communities'
import { dataOf, isRefusal } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { startIntercom } from '@/navigation/flows/intercom'
import { $alert, $errorAlert } from '@/shell/dialogs/dialogs'
import { $noCommunityConfirm } from '@/shell/dialogs/invitations'
import { useLoad } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { readHouseholdsNow } from '../../households/phoneHouseholds'
import { t } from './texts'

const intercomTool = 57
const minimumWait = 3000

/** The phone may not have the list yet. If the host can't tell either, the service check fails and says so. */
const mayHaveHousehold = () =>
  readHouseholdsNow().then(
    ({ length }) => length > 0,
    (failure: unknown) => !isRefusal(failure),
  )

/** Hands over to the intercom app once the minimum wait is over and the service check has answered. */
export function useIntercomOpen() {
  const page = usePageNavigation()
  const isTimeout = ref(false)
  const check = useLoad(
    async () => listOf(dataOf(await communityMainServiceCommunitiesServiceBadge(intercomTool)).Communities).length > 0,
    false,
    { immediate: false, reloads: false }, // the end of a request opens the intercom app
  )

  const { isInFront } = usePageEvents({
    async pageBeforeIn() {
      if (page.backIfOffline()) return
      if (useAppStore().comInfo?.length || (await mayHaveHousehold())) return check.load()
      void $noCommunityConfirm()
      page.back()
    },
  })

  watch(isInFront, (isShown, _, onCleanup) => {
    isTimeout.value = false
    if (!isShown) return
    const timer = setTimeout(() => (isTimeout.value = true), minimumWait)
    onCleanup(() => clearTimeout(timer))
  })

  async function openIntercom() {
    if (check.failure.value) void $errorAlert()
    else if (!check.data.value) $alert(t('IntercomOpen.Alert2'))
    else if (!(await startIntercom())) return page.open('intercomNoInstall', {}, { reloadCurrent: true })
    page.back()
  }

  watch(
    () => isTimeout.value && !check.waiting.value,
    (isReady) => isReady && openIntercom(),
  )
}
