/*
 * Edits the profile and picture, saves both, and then goes back or opens the gift sheet. A save
 * uploads the picture first, then sends the profile, claims the gift if the member hadn't received
 * it, and loads the account again before deciding what to show. `isFinished` is set on success and
 * from then on stops further saves and the question on leaving.
 */
import { computed, ref, shallowRef, watch } from 'vue'
import { accountPersonalInfo, accountPic } from '@/backend/endpoints/account'
import { saveProfile } from '@/backend/saveProfile'
import { pushVendor } from '@/backend/services/pushVendor'
import { useAppStore } from '@/backend/store/appStore'
import { succeeded } from '@/device/platform'
import { useProfileForm } from '@/member/profile/useProfileForm'
import { $disconnectionShowToast, $errorAlert, $showToast, wantsToLeave } from '@/shell/dialogs/dialogs'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { memberUpgradeReceiveGift } from '@/shell/memberUpgrade/receiveGift'
import { formSubmit, useAction } from '@/shell/page/useAction'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { choosePhoto } from '@/shell/photos/choosePhoto'
import { useBackKey } from '@/shell/router/backKey'
import { useFreshProfile } from '../useFreshProfile'
import { compressImageByQuality } from './compressImage'
import { t } from './texts'

async function uploadAvatar(photo: File) {
  const form = new FormData()
  // Quality 0 limits the longer side to 800 pixels and encodes at 0.45, or 0.3375 on iOS.
  form.append('Pic', await compressImageByQuality(photo, { quality: 0 }), photo.name)
  await accountPic(form)
}

/** Edits the profile. A member who hasn't had the upgrade gift completes the profile here and claims it. */
export function useProfileEdit() {
  const store = useAppStore()
  const { back, toastAndBack } = usePageNavigation()
  const form = useProfileForm()
  useFreshProfile()
  /** Read once, so that the page doesn't change its mode when the gift arrives. */
  const isUpgraded = store.personalInfo?.IsReceivedGift === true
  const photo = shallowRef<File>()
  const tempAvatar = ref('')
  const isChanged = computed(() => form.isEdited.value || photo.value !== undefined)
  const isGiftSheetOpen = ref(false)
  let isFinished = false

  watch(photo, (file, _, onCleanup) => {
    if (!file) return
    const address = (tempAvatar.value = URL.createObjectURL(file))
    // Runs before the next photo is handled and when the page's scope ends. Without it, each
    // replaced preview would keep its file in memory.
    onCleanup(() => URL.revokeObjectURL(address))
  })

  // If no photo comes back, the one chosen before stays.
  const changeAvatar = async () => (photo.value = (await choosePhoto()) ?? photo.value)

  function finish() {
    isFinished = true
    toastAndBack(t('ProfileEdit.UpdateSuccess'), 0)
  }

  async function send(profile?: Awaited<ReturnType<typeof form.changedProfile>>) {
    if (photo.value) await uploadAvatar(photo.value)
    if (profile) await saveProfile(profile)
    const hasGift = !isUpgraded && (await succeeded(memberUpgradeReceiveGift()))
    const { IsReceivedGift } = await accountPersonalInfo()
    // Not awaited, so the member doesn't wait for it and its outcome doesn't affect the save.
    void pushVendor.updateUserData()
    if (isUpgraded) return finish
    // If only the response was lost, the account shows the gift as received.
    return hasGift || IsReceivedGift
      ? () => (isGiftSheetOpen.value = isFinished = true)
      : () => void $errorAlert(() => saving.again())
  }

  async function save() {
    // A member without the gift sends the profile even if it is unedited. Otherwise a new picture
    // alone leaves `profile` undefined, and `send` skips that request.
    const profile = form.isEdited.value || !isUpgraded ? await form.changedProfile() : undefined
    return whileWaiting(send(profile))
  }

  function showFailure() {
    void succeeded(accountPersonalInfo()) // a new picture may be saved already
    $showToast(t('ProfileEdit.UpdateFail'))
  }

  const saving = useAction(save, { ...formSubmit, spinner: false, errors: { default: showFailure } })

  function handleSave() {
    if (!store.onLineType) return $disconnectionShowToast()
    // A member without the gift can save without any change, since saving is also what claims the
    // gift. `isComplete` is asked last, only when there is something to save.
    if (!isFinished && (isChanged.value || !isUpgraded) && form.isComplete()) return saving.run()
  }

  // Looks at the gift sheet again, because a running save may open it while the question is still
  // waiting for its answer.
  const leave = () => isGiftSheetOpen.value || back()

  async function goBackPage() {
    if (isGiftSheetOpen.value) return
    // A member without the gift is asked even if nothing has changed, with the second set of
    // texts.
    if (isFinished || (isUpgraded && !isChanged.value)) return back()
    const set = isUpgraded ? 1 : 2
    const question = {
      title: t(`ProfileEdit.ConfirmTitle${set}`),
      text: t(`ProfileEdit.ConfirmText${set}`),
      stay: t(`ProfileEdit.ConfirmButton${set}`),
      leave: t(`ProfileEdit.CancelButton${set}`),
    }
    if (await wantsToLeave(question)) leave()
  }
  useBackKey(goBackPage)

  return { form, isUpgraded, isChanged, tempAvatar, isGiftSheetOpen, changeAvatar, handleSave, goBackPage }
}
