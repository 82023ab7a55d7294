import { defineStore } from 'pinia'
import { onScopeDispose, ref, shallowRef, watch } from 'vue'
import { joinTexts } from '@/base/data'
import { EnvConfig } from '@/base/env'
import { loadCommunityList } from '@/backend/community/communityList'
import { validRemoveTabletValid, validSendRemoveTabletValid } from '@/backend/endpoints/households'
import { isFromHost } from '@/backend/http'
import type { ProfileHousehold } from '@/backend/records/households'
import { useAppStore } from '@/backend/store/appStore'
import { onSignOut } from '@/backend/store/state'
import { getDeviceInfo } from '@/device/deviceInfo'
import { Browser } from '@/navigation/browser/browser'
import { $confirm, $disconnectionShowToast, $errorAlert } from '@/shell/dialogs/dialogs'
import { reloadToCheck } from '@/shell/dialogs/lostResponse'
import { openPage } from '@/shell/router/views'
import { useInviteFamilyStore } from '../inviteFamilyStore'
import { isAmong, readHouseholdsNow } from '../phoneHouseholds'
import { t } from './texts'

const timeLimit = 60
const requestAt = 57

/** Is called when the household is gone, or may be: `isCertain` tells which. */
type OnRemoved = (isCertain: boolean) => unknown

/** The handlers of the pages that exist. */
const pages = new Set<OnRemoved>()

async function requestRemoval({ com_id, tablet_id }: ProfileHousehold) {
  const { platform: device, model, uuid } = await getDeviceInfo()
  const { Data } = await validSendRemoveTabletValid({ comId: com_id, tabletId: tablet_id, device, model, uuid })
  return Boolean(Data)
}

/** Without an answer, the token may come all the same. */
const mayBeRequested = (household: ProfileHousehold) =>
  requestRemoval(household).catch((failure: unknown) => !isFromHost(failure))

async function askToLeave({ tablet_note }: ProfileHousehold, onLeave: () => unknown) {
  const question = {
    confirmTitle: t('RemoveTablet.NoticeConfirmTitle'),
    confirmText: joinTexts(
      [t('RemoveTablet.NoticeConfirmText1'), tablet_note, t('RemoveTablet.NoticeConfirmText2')],
      '',
    ),
    confirmButton: t('RemoveTablet.ConfirmLeave'),
    cancelButton: t('RemoveTablet.Cancel'),
    isDestructive: true,
  }
  if (await $confirm(question)) await onLeave()
}

async function showTimeout() {
  const question = {
    confirmTitle: t('RemoveTablet.FailConfirmTitle'),
    confirmText: t('RemoveTablet.FailConfirmText'),
    confirmButton: t('RemoveTablet.FailConfirmButton'),
    cancelButton: t('RemoveTablet.FailConfirmCancelButton'),
  }
  if (await $confirm(question)) await openPage('setting')
}

async function showSuccess() {
  const question = {
    confirmTitle: t('RemoveTablet.SuccessConfirmTitle'),
    confirmText: t('RemoveTablet.SuccessConfirmText'),
    confirmButton: t('RemoveTablet.SuccessConfirmButton'),
    cancelButton: t('RemoveTablet.SuccessConfirmCancelButton'),
  }
  if (await $confirm(question))
    await Browser(EnvConfig.RemovalFeedbackUrl, { title: t('RemoveTablet.ContactUs'), backButton: false })
}

/**
 * The app asks for the removal, the back end pushes a one-time token, and the app sends that token back. There is one
 * removal at a time, and it goes on after its page is left.
 */
const useRemoval = defineStore('householdRemoval', () => {
  const store = useAppStore()
  /** The household that is being removed. */
  const pending = shallowRef<ProfileHousehold>()
  const countDown = ref(timeLimit)
  let timer: ReturnType<typeof setInterval> | undefined
  let isAsking = false
  /** The household that a token is awaited for. A token counts only after a request of ours, and only once. */
  let requested: ProfileHousehold | undefined

  function stopCountdown() {
    clearInterval(timer)
    timer = undefined
  }

  function becomeIdle() {
    stopCountdown()
    pending.value = undefined
    store.removeTabletStatus = { status: 'pending', token: '' }
  }

  async function sendRequest(household: ProfileHousehold) {
    const ownTimer = timer
    requested = household
    store.removeTabletStatus = { status: 'wait', token: '' }
    if (await mayBeRequested(household)) {
      const invitation = useInviteFamilyStore()
      invitation.inviteFamilyCommunity = { name: '', id: '' }
      invitation.inviteFamilyTablet = { name: '', id: '' }
    } else if (timer === ownTimer) {
      requested = undefined // or the household could go after the error message
      becomeIdle()
      void $errorAlert(() => pending.value || start(household))
    }
  }

  function start(household: ProfileHousehold) {
    if (!store.onLineType) return $disconnectionShowToast()
    requested = undefined
    pending.value = household
    countDown.value = timeLimit
    timer = setInterval(() => {
      if (--countDown.value === requestAt) void sendRequest(household)
      if (countDown.value > 0) return
      becomeIdle()
      void showTimeout()
    }, 1000)
  }

  async function confirmRemove(household: ProfileHousehold) {
    if (isAsking || pending.value) return
    if (!store.onLineType) return $disconnectionShowToast()
    isAsking = true
    await askToLeave(household, () => start(household)).finally(() => (isAsking = false))
  }

  async function complete(token: string, household: ProfileHousehold) {
    requested = undefined
    stopCountdown()
    await validRemoveTabletValid({ token }).catch(() => undefined)
    // Only the list can tell: the response may be lost, and the token may be the late one of another household.
    const households = await readHouseholdsNow().catch(() => undefined)
    const isRemoved = households && !isAmong(households, household)
    void (isRemoved ? showSuccess() : households ? $errorAlert() : reloadToCheck())
    await loadCommunityList().catch(() => undefined)
    becomeIdle()
    if (isRemoved || !households) for (const onRemoved of pages) onRemoved(!!households)
  }

  function onStatus({ status, token }: typeof store.removeTabletStatus) {
    // After the time-out, a late token still counts while the page exists.
    if (status === 'receive' && requested && (pending.value || pages.size)) void complete(token, requested)
  }
  watch(() => store.removeTabletStatus, onStatus)

  onSignOut(() => {
    requested = undefined
    becomeIdle()
  })

  return { pending, countDown, confirmRemove }
})

export function useHouseholdRemoval(onRemoved: OnRemoved) {
  pages.add(onRemoved)
  onScopeDispose(() => pages.delete(onRemoved))
  return useRemoval()
}
