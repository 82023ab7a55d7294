/*
 * Lets a winner say where a prize goes, or shows what the host already has. `hasForm` decides
 * between the two, by the game store, the `filled` parameter and the receiver that the host
 * returns. The fields start from the profile, are checked by `submitForm` and go out through
 * `saveReceiver`; after a success the draft is dropped and the page goes back. A refusal reloads
 * the receiver first, to tell details sent earlier from any other failure.
 */
import { computed } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { cityAreaGetCityAreaData } from '@/backend/endpoints/cities'
import { getGameGiftRecordReceiver, postGameGiftRecordReceiver, type Receiver } from '@/backend/endpoints/games'
import { useAppStore } from '@/backend/store/appStore'
import { writeOnce } from '@/backend/writeOnce'
import { confirmDiscard } from '@/community/address/confirmDiscard'
import { t as addressText } from '@/community/address/texts'
import { pickFromList } from '@/device/dialogs/pickers'
import { SuggestionFormBrowser } from '@/navigation/flows/suggestionForm'
import { $alert, $confirm, $disconnectionShowToast, $errorAlert, $showToast } from '@/shell/dialogs/dialogs'
import { createField, showFieldError } from '@/shell/forms/fields'
import { keepDraft } from '@/shell/forms/keepDraft'
import { formSubmit, useAction } from '@/shell/page/useAction'
import { useLoad } from '@/shell/page/useLoad'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { useBackKey } from '@/shell/router/backKey'
import { useGameStore } from '../gameStore'
import { t } from './texts'

export function useGiftInfo({ id, filled, gameId }: { id: string; filled: string; gameId: string }) {
  const store = useAppStore()
  const page = usePageNavigation()
  // Taken out of the store as plain values, so this page doesn't follow later changes to them.
  const { giftReceiveCaption, isReceiverInformationRequired } = useGameStore()

  // The id in the key gives each prize a draft of its own.
  const { state: fields, forget: forgetDraft } = keepDraft(`gift/${id}`, () => ({
    name: createField(store.personalInfo?.Name),
    phone: createField(store.personalInfo?.Phone),
    city: createField(),
    area: createField(),
    address: createField(),
  }))

  /** Null if nobody has filled it in. */
  async function readReceiver() {
    const { Data } = await getGameGiftRecordReceiver(id)
    // The address decides: a record without one counts as not filled in.
    return Data?.Address ? Data : null
  }
  // The list that leads here may be old, so the host is asked also before the form is filled in.
  const receiver = useLoad(readReceiver, null, { immediate: isReceiverInformationRequired })
  /** The host takes a receiver once, so one that has been sent replaces the form. */
  const hasForm = computed(() => isReceiverInformationRequired && filled === 'false' && !receiver.data.value)

  // At this point the host hasn't answered about the receiver, so only the store and `filled`
  // count. Without the cities the form can't be completed, so a failure leads back.
  if (hasForm.value && !store.cityAreaData)
    cityAreaGetCityAreaData().catch(() => page.toastAndBack(addressText('ProfileAddressEdit.CityDataError')))

  async function choose(field: keyof typeof fields, title: string, names: string[]) {
    if (!store.onLineType) return $disconnectionShowToast()
    const chosen = await pickFromList({
      title,
      items: names.map((name) => ({ value: name, text: name })),
      selected: fields[field].text,
      done: t('General.Choose'),
    })
    // Null means that nothing was chosen, and the field keeps its text and its warning.
    if (chosen === null) return
    // An area belongs to its city, so another city empties it, while choosing the same one again
    // keeps it. This has to come before the assignment below, which overwrites the old city.
    if (field === 'city' && chosen !== fields.city.text) fields.area.text = ''
    Object.assign(fields[field], { text: chosen, warning: '' })
  }

  function selectCity() {
    const cities = store.cityAreaData?.map(({ city }) => city)
    if (cities) return choose('city', t('GameCenter.CitySelectPlaceholder'), cities)
  }

  function selectArea() {
    if (!store.cityAreaData) return
    const city = store.cityAreaData.find(({ city }) => city === fields.city.text)
    if (!city) return $alert(addressText('ProfileAddressEdit.CityRequireAlert'))
    const areas = city.area.map(({ area }) => area)
    return choose('area', t('GameCenter.AreaSelectPlaceholder'), areas)
  }

  // The first function names one exact sending, so changed details count as a new one. The last
  // asks the host whether these very details are stored, which holds only if name, phone and
  // address all match.
  const saveReceiver = writeOnce(
    (to) => `receiver of game gift ${id} ${JSON.stringify(to)}`,
    (to: Receiver) => postGameGiftRecordReceiver(id, to),
    async ({ Name, Phone, Address }) => {
      const stored = await readReceiver()
      return stored?.Name === Name && stored.Phone === Phone && stored.Address === Address
    },
  )

  /** Other details may have been sent before, without a response or on another phone. */
  async function explainRefusal(_: unknown, retry: () => unknown) {
    // Reloading updates `hasForm`. If there is still no receiver, this was an ordinary failure
    // that can be retried; otherwise the form has given way to the stored details, and the
    // question explains why.
    await receiver.reload()
    if (hasForm.value) return $errorAlert(retry)
    const question = {
      confirmTitle: t('GameCenter.AlreadySentTitle'),
      confirmText: t('GameCenter.AlreadySentText'),
      confirmButton: t('General.ContactUs'),
      cancelButton: t('General.Ok'),
    }
    if (await $confirm(question)) await SuggestionFormBrowser()
  }

  const { run: send } = useAction(
    async () => {
      const { name, phone, city, area, address } = fields
      // Joined without separators: 'A市', 'B區' and 'C路1號' become 'A市B區C路1號'. The check in
      // `saveReceiver` compares this whole text.
      const Address = city.text + area.text + address.text
      await saveReceiver({ Name: name.text, Phone: phone.text, Address })
      // Reached only once the details are saved, so a failed sending keeps the draft.
      forgetDraft()
      void $firebaseLogEvent('填寫得獎資訊', `click_button_送出_${gameId}`)
      return () => {
        $showToast(t('GameCenter.SendSuccessToast'))
        page.back()
      }
    },
    { ...formSubmit, errors: { default: explainRefusal } },
  )

  function submitForm() {
    // Spaces alone count as missing, and only the first such field is pointed out.
    const missing = Object.values(fields).find(({ text }) => !text.trim())
    if (missing) return showFieldError(missing, t('GameCenter.SubmitErrorToast'))
    // Ten digits that begin with 09, and nothing else: 0912345678 passes, 0912-345-678 doesn't. A
    // number from the profile is checked as well.
    if (!/^09\d{8}$/.test(fields.phone.text))
      return showFieldError(fields.phone, t('GameCenter.WrongFormatOfPhoneNumber'))
    return send()
  }

  async function closeCheck() {
    const { city, area, address } = fields // the profile has filled in the others
    // Once the receiver has been sent there is no form and nothing to lose, so no question is
    // asked. A member who decides to stay keeps both the page and the draft.
    const isFilled = hasForm.value && [city, area, address].some(({ text }) => text)
    if (isFilled && !(await confirmDiscard())) return
    forgetDraft()
    page.back()
  }
  // The back key takes the same way out, so it can't skip the question or leave a draft behind.
  useBackKey(closeCheck)

  return {
    giftReceiveCaption,
    isReceiverInformationRequired,
    hasForm,
    fields,
    receiver,
    selectCity,
    selectArea,
    submitForm,
    closeCheck,
  }
}
