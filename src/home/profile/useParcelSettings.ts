/*
 * Edits the recipient name and the privacy switch for parcels. Both changes go to the server first
 * and then through `applySaved`, which updates the stored membership and the app store and starts
 * a reload. The name is asked for in a prompt that repeats until it is valid or cancelled. The
 * switch shows a pending position while its question and request are open, and the stored one
 * otherwise.
 */
import { computed, ref } from 'vue'
import { accountPersonalInfo, accountSetPersonalPostalPrivacy } from '@/backend/endpoints/account'
import { readMembership, storeMembership, type PersonalInfo } from '@/backend/session/membership'
import { useAppStore } from '@/backend/store/appStore'
import { showChoices, showPrompt } from '@/device/dialogs/dialogs'
import { succeeded } from '@/device/platform'
import { usePostalName } from '@/member/profile/usePostalName'
import { $alert, $confirm, $disconnectionShowToast, $showToast } from '@/shell/dialogs/dialogs'
import { useAction } from '@/shell/page/useAction'
import { t } from './texts'

const maxNameLength = 20

/** Stores a saved change right away, so that it shows even if the reload fails. */
function applySaved(change: PersonalInfo) {
  const record = readMembership()
  // Without a stored record there is nothing to merge the change into, so the reload is skipped
  // too.
  if (!record?.personalInfo) return
  // Only the changed fields are replaced; the rest of the record and of the personal info is
  // carried over.
  storeMembership({ ...record, personalInfo: { ...record.personalInfo, ...change } })
  useAppStore().setPersonalInfo()
  void succeeded(accountPersonalInfo())
}

/** The recipient name on parcels, and whether only the member is told about them. */
export function useParcelSettings() {
  const store = useAppStore()

  const savePostalName = usePostalName(() => t('Profile.CommunityCardCommunityRecipientName'))

  const { run: setPostalName } = useAction(async (former: string, name: string) =>
    applySaved({ PostalName: await savePostalName(former, name) }),
  )

  async function editPostalName() {
    const title = t('General.SystemAlertTitle')
    const goesOn = await showChoices({ title, message: t('Settings.PostalNameTipsAlert'), buttons: [t('General.Ok')] })
    if (goesOn) await askForName(store.personalInfo?.PostalName ?? '')
  }

  // `former` stays the name in force through each retry, while `value` is the text put in the
  // prompt. After a name that is too long, the member gets their own text back to shorten.
  async function askForName(former: string, value = former): Promise<void> {
    const placeholder = t('Profile.SetRealUsername')
    const answer = await showPrompt({
      title: t('Profile.SetCommunityReceiver'),
      message: t('Settings.PostalNameConfirmText'),
      placeholder,
      value,
      ok: t('General.Ok'),
    })
    if (answer.outcome !== 'ok') return
    if (!store.onLineType) return $disconnectionShowToast()
    // Line breaks and outer spaces go before the checks, so a name of spaces alone counts as
    // empty.
    const name = answer.text.replace(/[\r\n]/g, '').trim()
    // An empty name, or the placeholder text itself, leads back to the notice before the prompt.
    if (!name || name === placeholder) return editPostalName()
    // A length of 20 is saved; 21 shows the toast and asks again.
    if (name.length <= maxNameLength) return setPostalName(former, name)
    $showToast(t('Settings.Overlength'))
    return askForName(former, name)
  }

  /** The switch's position while a change is being confirmed and saved. */
  const pendingPrivacy = ref<boolean>()
  // `??` lets a pending `false` win over a stored `true`, so the switch moves at once when turning
  // off.
  const isPrivacy = computed(() => pendingPrivacy.value ?? store.personalInfo?.IsPrivacy === true)

  const { run: setPrivacy } = useAction(
    async (Enable: boolean) => {
      // If the server refuses, this throws before `applySaved`, and the stored setting stays as it
      // was.
      await accountSetPersonalPostalPrivacy({ Enable })
      applySaved({ IsPrivacy: Enable })
    },
    { errors: { default: () => $showToast(t('Settings.SettingFail')) } },
  )

  async function editPostalPrivacy() {
    // A second tap while the first is still being confirmed or saved is ignored.
    if (pendingPrivacy.value !== undefined) return
    if (!store.onLineType) return $disconnectionShowToast()
    if (!store.personalInfo?.PostalName) return $alert(t('Settings.PrivacyTipsAlert'))
    // The target is fixed before the question appears: with privacy off, `enable` is true and the
    // switch already shows on.
    const enable = (pendingPrivacy.value = !isPrivacy.value)
    const change = enable ? 'Open' : 'Close'
    const question = {
      confirmTitle: t(`Settings.${change}PrivacyConfirmTitle`),
      confirmText: t(`Settings.${change}PrivacyConfirmText`),
    }
    if (await $confirm(question)) await setPrivacy(enable)
    // The switch falls back to the stored value, which is the new one after a save and the old one
    // if the member declined.
    pendingPrivacy.value = undefined
  }

  return { isPrivacy, editPostalName, editPostalPrivacy }
}
