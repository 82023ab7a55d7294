import { computed, reactive, ref, watch } from 'vue'
import { timeOf } from '@/base/formats'
import { accountPersonalInfo } from '@/backend/endpoints/account'
import { useAppStore } from '@/backend/store/appStore'
import { showPrompt } from '@/device/dialogs/dialogs'
import { $showToast } from '@/shell/dialogs/dialogs'
import { repeatAtTop } from '@/ui/topTip'
import { t } from '../texts'
import { isGender, pickBirthday, pickGender, type Gender } from './aboutMember'

const longestName = 20

/** The back end sends the year 0001 for an unknown birthday. */
const readBirthday = (date = '') => (date && !date.startsWith('0001') ? new Date(timeOf(date.slice(0, 10))) : undefined)

/** The profile form. A field that the member hasn't changed follows the account. */
export function useProfileForm() {
  const store = useAppStore()
  const stored = computed(() => {
    const { Name, Birthday, Gender } = store.personalInfo ?? {}
    return { name: Name ?? '', birthday: readBirthday(Birthday), gender: isGender(Gender) ? Gender : undefined }
  })
  const profile = reactive<{ name: string; birthday?: Date; gender?: Gender }>({ ...stored.value })
  /** The missing field and its error message. */
  const missing = ref<{ part: keyof typeof profile; reason: string }>()

  const summary = ({ name, birthday, gender }: typeof profile) =>
    JSON.stringify([name, birthday?.toDateString(), gender])
  const isEdited = computed(() => summary(profile) !== summary(stored.value))
  watch(stored, (now, before) => {
    if (profile.name === before.name) profile.name = now.name
    if (profile.birthday === before.birthday) profile.birthday = now.birthday
    if (profile.gender === before.gender) profile.gender = now.gender
  })
  if (!store.personalInfo) accountPersonalInfo().catch(() => undefined)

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
  const parts = ['name', 'birthday', 'gender'] as const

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

  return { profile, missing, isEdited, change, isComplete }
}
