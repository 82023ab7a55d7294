/*
 * Runs the check-in form of a builder. `submitApply` trims and checks the two fields, `checkIn`
 * sends them, and `successData` then holds the member's name and note for the page. Failures are
 * explained in a dialog with the text from `checkInErrorText`. Leaving the page after a try loads
 * the added communities again.
 */
import { shallowRef } from 'vue'
import { loadAddedCommunities } from '@/backend/community/communityList'
import { postConstructionCheckIn } from '@/backend/endpoints/construction'
import { ApiFailure, type ApiEnvelope } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { $alert } from '@/shell/dialogs/dialogs'
import { reloadToCheck } from '@/shell/dialogs/lostResponse'
import { createField } from '@/shell/forms/fields'
import { useAction } from '@/shell/page/useAction'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { t } from './texts'

/** The builder's own system reports errors beside the usual envelope. */
type CheckInEnvelope = ApiEnvelope<unknown> & { ErrorCode?: number | string; Message?: string }

/**
 * Each code listed here needs its own text under `ConstructionCheckIn.SeniorClub`, with the code
 * at the end of the key.
 */
const knownCodes = [400040, 400041, 400042, 400043] as const

export function checkInErrorText(error: unknown) {
  // An error that is no `ApiFailure`, such as a lost connection, has no envelope and so gets the
  // default text.
  const envelope: Partial<CheckInEnvelope> = error instanceof ApiFailure ? error.data : {}
  // `ErrorCode` goes before the code inside `ErrorMessage`. `Number` lets the text "400043" match
  // 400043, and a missing code becomes NaN, which matches nothing.
  const code = knownCodes.find((known) => known === Number(envelope.ErrorCode || envelope.ErrorMessage?.Code))
  if (code) return t(`ConstructionCheckIn.SeniorClub.Error${code}`)
  return envelope.Message || envelope.ErrorMessage?.Description || t('ConstructionCheckIn.SeniorClub.ErrorDefault')
}

export function useCheckIn() {
  const store = useAppStore()
  // Read once during setup, so a later change of the personal info does not reach the field.
  const memberPhone = createField(store.personalInfo?.Phone || store.personalInfo?.PhoneAccount || '')
  const memberNo = createField()
  const successData = shallowRef<{ name: string; tabletNote: string }>()
  /** After any try: the household may have been added by one whose response was lost. */
  let isNeedUpdateCommunityList = false

  usePageEvents({
    pageBeforeOut() {
      // Nobody waits for this reload; the catch keeps a failure from becoming an unhandled
      // rejection.
      if (isNeedUpdateCommunityList) loadAddedCommunities().catch(() => undefined)
      isNeedUpdateCommunityList = false
    },
  })

  const showFailure = (error: unknown) =>
    $alert({ alertTitle: t('ConstructionCheckIn.SeniorClub.AlertTitleFail'), alertText: checkInErrorText(error) })

  const { run: checkIn, busy } = useAction(
    async (phone: string, number: string) => {
      // Set before the request, so that it also holds when the request throws.
      isNeedUpdateCommunityList = true
      const member = (await postConstructionCheckIn(store.constructionMainId, phone, number)).Data
      // An answer without `Data` still counts as a success, with empty texts.
      successData.value = { name: member?.Name ?? '', tabletNote: member?.TabletNote ?? '' }
    },
    {
      spinner: true,
      errors: {
        unknown: () => reloadToCheck(t('ConstructionCheckIn.SeniorClub.MayBeRegistered')),
        default: showFailure,
      },
    },
  )

  async function submitApply() {
    const [phone, number] = [memberPhone.text.trim(), memberNo.text.trim()]
    // Both warnings are set before anything is sent, so two empty fields are marked at once and a
    // corrected one loses its mark.
    memberPhone.warning = phone ? '' : t('ConstructionCheckIn.SeniorClub.PlaceholderPhone')
    memberNo.warning = number ? '' : t('ConstructionCheckIn.SeniorClub.PlaceholderNo')
    if (phone && number) await checkIn(phone, number)
  }

  return { memberPhone, memberNo, successData, busy, submitApply }
}
