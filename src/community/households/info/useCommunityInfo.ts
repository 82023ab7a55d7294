/*
 * Gathers what is known of one community: its entry in the app store, the households of the
 * phone's profile that belong to it, and their points. Both requests wait for load, which starts
 * them side by side. Making the community the default goes through the same composable.
 */
import { computed } from 'vue'
import { sum } from '@/base/data'
import { tabletPointGetTabletPoint } from '@/backend/endpoints/households'
import { listFrom } from '@/backend/http'
import type { ProfileHousehold } from '@/backend/records/households'
import { useAppStore } from '@/backend/store/appStore'
import { setHomeCommunity } from '@/navigation/flows/homeCommunity'
import { $confirm } from '@/shell/dialogs/dialogs'
import { useAction } from '@/shell/page/useAction'
import { useLoad } from '@/shell/page/useLoad'
import { openPage } from '@/shell/router/views'
import { pointsOf } from './pointRecords'
import { profileHouseholds } from './profileHouseholds'
import { t } from './texts'

async function offerProfile() {
  const question = {
    confirmTitle: '',
    confirmText: t('CommunityInfo.SetDefaultCommunityText'),
    confirmButton: t('CommunityInfo.SetDefaultCommunityConfrim'),
    cancelButton: t('CommunityInfo.SetDefaultCommunityCancel'),
  }
  if (await $confirm(question)) await openPage('profile')
}

const householdsIn = async (comId: string) =>
  (await profileHouseholds()).filter(({ com_id }) => String(com_id) === comId)

export function useCommunityInfo(comId: string) {
  const store = useAppStore()
  // Undefined while the store has no list, or none with this id; setDefaultCommunity then takes
  // the branch for a community that isn't the default.
  const entry = computed(() => store.comInfo?.find(({ id }) => id === comId))
  const profile = useLoad(() => householdsIn(comId), [], { immediate: false })
  const points = useLoad(async () => listFrom(await tabletPointGetTabletPoint()), [], { immediate: false })

  /** Undefined while the points are unknown. */
  function totalPoint({ tablet_id }: ProfileHousehold) {
    // Narrowing to the community comes first, because pointsOf compares the tablet id alone and
    // takes the first match. A household without an entry gives undefined, one with an empty entry
    // gives 0.
    const ofCommunity = points.data.value.filter(({ Com_id }) => String(Com_id) === comId)
    const found = pointsOf(ofCommunity, tablet_id)
    return found && sum(found)
  }

  // The default community can't be switched off, only replaced by another one.
  const { run: setDefaultCommunity } = useAction(async () =>
    entry.value?.default_community ? offerProfile() : setHomeCommunity(comId),
  )

  return {
    entry,
    households: profile.data,
    waiting: profile.waiting,
    failure: profile.failure,
    load: () => Promise.all([profile.load(), points.load()]),
    totalPoint,
    setDefaultCommunity,
  }
}
