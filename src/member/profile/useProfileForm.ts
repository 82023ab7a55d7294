import { computed, ref } from 'vue'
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

/** The profile form: the account's profile, with what the member has changed. */
export function useProfileForm() {
  const store = useAppStore()
  const stored = computed<Profile>(() => {
    const { Name, Birthday, Gender } = store.personalInfo ?? {}
    return { name: Name ?? '', birthday: readBirthday(Birthday), gender: isGender(Gender) ? Gender : undefined }
  })
  const changes = ref<Partial<Profile>>({})
  /** What the account said before each of these changes. */
  let replaced: Partial<Profile> = {}
  const profile = computed<Profile>(() => ({ ...stored.value, ...changes.value }))
  /** The missing field and its error message. */
  const missing = ref<{ part: keyof Profile; reason: string }>()

  const summary = ({ name, birthday, gender }: Profile) =>
    JSON.stringify([name, formatDate(birthday, 'YYYY/MM/DD'), gender])
  const isEdited = computed(() => summary(profile.value) !== summary(stored.value))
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
  /** Whether the account may have a change that this phone doesn't know of. */
  let isSent = false
  async function changedProfile() {
    isSent = true
    const agreed = await withChanges({ ...stored.value, ...replaced }, profile.value)
    const { name, birthday, gender = '' } = { ...agreed, ...changes.value }
    return { userName: name, birthday: birthday ? formatDate(birthday, 'YYYY-MM-DD') : '', gender }
  }

  async function askName() {
    const answer = await showPrompt({
      title: t('ProfileEdit.SetUsername'),
      message: t('ProfileEdit.UsernamePromptLimit'),
      placeholder: t('ProfileEdit.TypeUsername'),
      value: profile.value.name,
      ok: t('General.Ok'),
    })
    const name = answer.outcome === 'ok' ? answer.text.replace(/[\r\n]/g, '').trim() : ''
    if (name.length <= longestName) return name
    $showToast(t('Settings.Overlength'))
    return undefined
  }

  const editors = {
    name: askName,
    birthday: () => pickBirthday(profile.value.birthday),
    gender: () => pickGender(profile.value.gender),
  }
  const reasons = { name: 'TypeUsername', birthday: 'TypeBirthday', gender: 'TypeGender' } as const
  async function change(part: keyof Profile) {
    if (missing.value?.part === part) missing.value = undefined
    const value = await editors[part]()
    if (!value || value === profile.value[part]) return
    replaced = { ...replaced, [part]: stored.value[part] }
    const isUndone = !isSent && summary({ ...stored.value, [part]: value }) === summary(stored.value)
    const others = Object.entries(changes.value).filter(([changed]) => changed !== part)
    changes.value = Object.fromEntries(isUndone ? others : [...others, [part, value]])
  }

  /** Validates the form and shows an error message for the first missing field. */
  function isComplete() {
    const part = parts.find((part) => !profile.value[part])
    missing.value = part && { part, reason: t(`ProfileEdit.${reasons[part]}`) }
    if (missing.value) repeatAtTop(missing.value.reason)
    return !missing.value
  }

  return { profile, missing, isEdited, changedProfile, change, isComplete }
}
