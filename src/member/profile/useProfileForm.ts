import { computed, reactive, ref, watch } from 'vue'
import { formatDate, timeOf } from '@/base/dates'
import { accountPersonalInfo, loadPersonalInfo } from '@/backend/endpoints/account'
import { useAppStore } from '@/backend/store/appStore'
import { showPrompt } from '@/device/dialogs/dialogs'
import { $showToast } from '@/shell/dialogs/dialogs'
import { useAgreement } from '@/shell/page/useAgreement'
import { repeatAtTop } from '@/ui/topTip'
import { t } from '../texts'
import { birthdayText, genderText, isGender, pickBirthday, pickGender, type Gender } from './aboutMember'

const longestName = 20
const parts = ['name', 'birthday', 'gender'] as const

/** The back end sends the year 0001 for an unknown birthday. */
const readBirthday = (date = '') => (date && !date.startsWith('0001') ? new Date(timeOf(date.slice(0, 10))) : undefined)

interface Profile {
  name: string
  birthday?: Date
  gender?: Gender
}

/** The profile form. A field that the member hasn't changed follows the account. */
export function useProfileForm() {
  const store = useAppStore()
  const stored = computed<Profile>(() => {
    const { Name, Birthday, Gender } = store.personalInfo ?? {}
    return { name: Name ?? '', birthday: readBirthday(Birthday), gender: isGender(Gender) ? Gender : undefined }
  })
  const profile = reactive<Profile>({ ...stored.value })
  /** What the member's changes are compared with. */
  const opened = { ...stored.value }
  /** The missing field and its error message. */
  const missing = ref<{ part: keyof Profile; reason: string }>()

  const summary = ({ name, birthday, gender }: Profile) =>
    JSON.stringify([name, formatDate(birthday, 'YYYY/MM/DD'), gender])
  const isEdited = computed(() => summary(profile) !== summary(stored.value))
  function follow<Part extends keyof Profile>(part: Part) {
    if (profile[part] === opened[part]) profile[part] = opened[part] = stored.value[part]
  }
  watch(stored, () => parts.forEach(follow), { flush: 'sync' })
  if (!store.personalInfo) accountPersonalInfo().catch(() => undefined)

  const { withChanges } = useAgreement<Profile>({
    async read() {
      await loadPersonalInfo()
      store.setPersonalInfo()
      return stored.value
    },
    facts: ({ name, birthday, gender }) => [
      { label: t('MemberSignUp.Username'), value: name },
      { label: t('MemberSignUp.Birthday'), value: birthdayText(birthday) },
      { label: t('MemberSignUp.Gender'), value: genderText(gender) },
    ],
  })
  /** The profile to save: the account's, with what the member has changed. */
  async function changedProfile() {
    const { name, birthday, gender = '' } = await withChanges({ ...opened }, { ...profile })
    return { userName: name, birthday: birthday ? formatDate(birthday, 'YYYY-MM-DD') : '', gender }
  }

  async function changeName() {
    const answer = await showPrompt({
      title: t('ProfileEdit.SetUsername'),
      message: t('ProfileEdit.UsernamePromptLimit'),
      placeholder: t('ProfileEdit.TypeUsername'),
      value: profile.name,
      ok: t('General.Ok'),
    })
    const name = answer.outcome === 'ok' ? answer.text.replace(/[\r\n]/g, '').trim() : ''
    if (name.length > longestName) $showToast(t('Settings.Overlength'))
    else profile.name = name || profile.name
  }
  const changeBirthday = async () => (profile.birthday = (await pickBirthday(profile.birthday)) ?? profile.birthday)
  const changeGender = async () => (profile.gender = (await pickGender(profile.gender)) ?? profile.gender)

  const editors = { name: changeName, birthday: changeBirthday, gender: changeGender }
  const reasons = { name: 'TypeUsername', birthday: 'TypeBirthday', gender: 'TypeGender' } as const
  function change(part: keyof typeof editors) {
    if (missing.value?.part === part) missing.value = undefined
    return editors[part]()
  }

  /** Validates the form and shows an error message for the first missing field. */
  function isComplete() {
    const part = parts.find((part) => !profile[part])
    missing.value = part && { part, reason: t(`ProfileEdit.${reasons[part]}`) }
    if (missing.value) repeatAtTop(missing.value.reason)
    return !missing.value
  }

  return { profile, missing, isEdited, changedProfile, change, isComplete }
}
