/*
 * Keeps the form of a visit, new or booked, from its first values to what a request sends. The
 * user's entries may be passed in by the caller and so outlive the form; households and causes
 * come from `fetchData`. Type and arrival are computed: a pick comes first, then the booking's
 * value, then a default. `initForm` should run before the options load, because the booking
 * decides whether a missing list of causes is an error. `validate` comes last and gives the data
 * to send.
 */
import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { isSameContent } from '@/base/data'
import { timeOf } from '@/base/dates'
import {
  guestCauseTypeView,
  guestFeaturesQRcodeEnable,
  type Visitor,
  type VisitorBooking,
} from '@/backend/endpoints/guests'
import { listFrom } from '@/backend/http'
import { hostWord } from '@/i18n/hostWords'
import { pickDate, pickFromList } from '@/device/dialogs/pickers'
import { $showToast } from '@/shell/dialogs/dialogs'
import { fullPhone } from '@/shell/forms/fields'
import { onReturn } from '@/shell/page/onReturn'
import { useLoad } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { repeatAtTop } from '@/ui/topTip'
import { readHouseholds } from '@/community/households/phoneHouseholds'
import { t } from '../texts'
import { arrivalRefusal, checkForm, defaultArrival, isPast, roundDown, tooLate } from '../visitorRules'

interface Option {
  id: string
  name: string
}

interface FormOptions {
  tabletList: Option[]
  typeList: Option[]
  /** Undefined while it couldn't be read. */
  isQRcodeEnable?: boolean
}

/**
 * A new visit needs only the households; where the rest fails, the `known` values stay. An edit needs the causes too,
 * or saving it would reset the booking's cause.
 */
async function fetchData(communityId: string, known: FormOptions | null, isEdit: boolean): Promise<FormOptions> {
  // Started before the `Promise.all`, yet all three requests run side by side, as none waits for
  // another.
  const causes = guestCauseTypeView({ communityId }).then((answer) =>
    listFrom(answer).map(({ Id, Name }) => ({ id: String(Id), name: Name })),
  )
  const [households, typeList, isQRcodeEnable] = await Promise.all([
    readHouseholds(),
    isEdit ? causes : causes.catch(() => known?.typeList ?? []),
    guestFeaturesQRcodeEnable({ communityId }).then(
      ({ Data }) => !!Data,
      () => known?.isQRcodeEnable,
    ),
  ])
  // `readHouseholds` isn't told the community, so the others are dropped here. Ids become strings
  // to match those of the options.
  const tabletList = households
    .filter(({ comId }) => comId === communityId)
    .map(({ tabletId, tabletNote }) => ({ id: String(tabletId), name: tabletNote }))
  return { tabletList, typeList, isQRcodeEnable }
}

/**
 * Only the shown text goes through `hostWord`; the option that is returned keeps the host's name,
 * by which `typeOf` finds a booking's cause. A result that matches no option gives undefined, and
 * callers then change nothing.
 */
async function pickOption(title: string, options: Option[], current?: Option) {
  const picked = await pickFromList({
    title,
    items: options.map(({ id, name }) => ({ value: id, text: hostWord(name) })),
    selected: current?.id,
    done: t('General.Finish'),
  })
  return options.find(({ id }) => id === picked)
}

const noWarnings = { tablet: '', GuestName: '', CellPhone: '', LicensePlateNumber: '' }

/**
 * Missing values become empty strings, so that a booking without a remark doesn't count as changed
 * against an empty field.
 */
const valuesOf = (booking?: VisitorBooking): Visitor => ({
  GuestName: booking?.GuestName ?? '',
  CellPhone: booking?.CellPhone ?? '',
  LicensePlateNumber: booking?.LicensePlateNumber ?? '',
  Remark: booking?.Remark ?? '',
})

/** The visitor as requests describe it. */
const asSent = (visitor: Visitor, arriveTime: number) => ({
  ...visitor,
  CellPhone: fullPhone(visitor.CellPhone),
  LicensePlateNumber: visitor.LicensePlateNumber.toUpperCase(),
  EstimatedTimeOfArrival: new Date(arriveTime).toISOString(),
})

/** What the user enters. */
export const visitorEntries = () => ({
  values: reactive(valuesOf()),
  pickedType: ref<Option>(),
  pickedTablet: ref<Option>(),
  pickedTime: ref<number>(),
})

/** The fields of a new visit, or of the booking that is passed to `initForm`. */
export function useVisitorForm(comId: () => string, entries = visitorEntries()) {
  const { values, pickedType, pickedTablet, pickedTime } = entries
  // Shallow, so a new booking has to be assigned as a whole, as `follow` does; a change inside the
  // object would go unnoticed.
  const booking = shallowRef<VisitorBooking>()
  // Uses `options` before its declaration, which works because the load isn't immediate: the
  // function first runs after the next line.
  const read = (): Promise<FormOptions> => fetchData(comId(), options.data, !!booking.value)
  const options = reactive(useLoad<FormOptions | null>(read, null, { immediate: false }))
  const warnings = reactive({ ...noWarnings })
  /** Sends that the checks have stopped. From the first one on, the fields are checked while typing. */
  const rejections = ref(0)

  // Tries the booking's cause by name, then the cause with id 1, then an option made up here, so
  // there is a type even before the causes are read.
  function typeOf(known?: VisitorBooking): Option {
    const causes = options.data?.typeList ?? []
    const ofBooking = causes.find(({ name }) => name === known?.CauseTypeName)
    return ofBooking ?? causes.find(({ id }) => id === '1') ?? { id: '1', name: t('VisitorRegistration.Guest') }
  }
  /** An entry may be old, so what is no longer offered doesn't count. */
  const type = computed(() => {
    // With causes at hand, a pick counts only if its id is among them. With an empty list nothing
    // can be checked, and the pick is taken as it is.
    const causes = options.data?.typeList ?? []
    const picked = pickedType.value
    return (causes.length ? causes.find(({ id }) => id === picked?.id) : picked) ?? typeOf(booking.value)
  })
  // A booking keeps its household whatever was picked. For a new visit a single household needs no
  // pick; with several, a pick kept from another community isn't found and leaves this undefined.
  const tablet = computed(() => {
    const own = options.data?.tabletList ?? []
    if (booking.value) return own.find(({ id }) => id === String(booking.value?.TabletId))
    return own.length === 1 ? own[0] : own.find(({ id }) => id === pickedTablet.value?.id)
  })

  /** The arrival that is proposed. It stays until it has passed, or the user comes to the form again. */
  const proposal = ref(defaultArrival(Date.now()))
  const renewProposal = () => (proposal.value = defaultArrival(Date.now()))
  // The default is for a time that hasn't been picked: infinity lies ahead of every clock.
  const hasPassed = (arrival = Infinity) => isPast(arrival, Date.now())
  // Each entry renews the proposal, even one that is still ahead. A passed pick is dropped for a
  // new visit only; for a booking it stays, and `validate` refuses it.
  usePageEvents({
    pageBeforeIn() {
      renewProposal()
      if (!booking.value && hasPassed(pickedTime.value)) pickedTime.value = undefined
    },
  })
  onReturn(() => hasPassed(proposal.value) && renewProposal())
  // `||` rather than `??`, so that a time of 0 also falls back to the proposal.
  const arrivalOf = (known?: VisitorBooking) => timeOf(known?.BookGuest?.EstimatedTimeOfArrival) || proposal.value
  const arriveTime = computed(() => pickedTime.value ?? arrivalOf(booking.value))

  // The form is compared with values derived just as it was filled, so an untouched form is
  // unchanged, and a renewed proposal isn't mistaken for an edit.
  const isChanged = () =>
    !isSameContent({ ...values }, valuesOf(booking.value)) ||
    type.value.id !== typeOf(booking.value).id ||
    arriveTime.value !== arrivalOf(booking.value)

  function updateWarnings() {
    const hasTablet = !!booking.value || !!tablet.value // one may have left the household of a booking
    return Object.assign(warnings, checkForm({ ...values, hasTablet }))
  }
  // Passing the reactive `values` itself makes the watch deep, so a change in one field is enough.
  watch([values, tablet], () => rejections.value && updateWarnings())

  // Clears the picks and the entered values too, so nothing from an earlier visit carries over.
  // Without a booking the form is for a new visit.
  function initForm(edited?: VisitorBooking) {
    booking.value = edited
    pickedType.value = pickedTablet.value = pickedTime.value = undefined
    rejections.value = 0
    Object.assign(values, valuesOf(edited))
    Object.assign(warnings, noWarnings)
  }

  /** Shows what the family has changed since, except in the fields that the user has edited. */
  function follow(latest: VisitorBooking) {
    const opened = booking.value
    if (!opened) return
    // Compares with the booking as it was opened, so it has to be read before `booking` is
    // replaced. Say it had guest A and remark x, and the user has changed the remark to y. If the
    // latest has B and z, the form shows B and y.
    const before = valuesOf(opened)
    const isUntouched = (field: string) => values[field as keyof Visitor] === before[field as keyof Visitor]
    const followed = Object.fromEntries(Object.entries(valuesOf(latest)).filter(([field]) => isUntouched(field)))
    // An edited field keeps its opened value here, in the example remark x, so that `isChanged`
    // still sees the edit. Type and arrival follow the same rule by their picks.
    booking.value = {
      ...opened,
      ...followed,
      CauseTypeName: pickedType.value ? opened.CauseTypeName : latest.CauseTypeName,
      BookGuest: pickedTime.value ? opened.BookGuest : latest.BookGuest,
    }
    Object.assign(values, followed)
  }

  async function selectType() {
    // While no causes are known, the current type is the only choice.
    const causes = options.data?.typeList.length ? options.data.typeList : [type.value]
    const picked = await pickOption(t('VisitorRegistration.SelectType'), causes, type.value)
    if (picked) pickedType.value = picked
  }

  async function selectTablet() {
    const picked = await pickOption(t('VisitorRegistration.SelectTablet'), options.data?.tabletList ?? [], tablet.value)
    if (picked) pickedTablet.value = picked
  }

  async function selectDate() {
    // The latest choice lies one minute before the limit from `tooLate`.
    const picked = await pickDate({
      mode: 'datetime',
      date: new Date(arriveTime.value),
      min: new Date(),
      max: new Date(tooLate(Date.now()) - 60_000),
      minuteStep: 5,
      title: t('VisitorRegistration.ArriveTime'),
      done: t('General.Finish'),
    })
    if (!picked) return
    // Checked against a new reading of the clock, since time has gone by while the picker was
    // open.
    const refusal = arrivalRefusal(picked.getTime(), Date.now())
    if (refusal) $showToast(refusal)
    else pickedTime.value = roundDown(picked.getTime())
  }

  /** Returns the visitor as requests describe it, or shows the first error. */
  function validate() {
    // Written back into the field, so the check and the user see the same number that is sent.
    values.CellPhone = fullPhone(values.CellPhone)
    // The order of the fields in `noWarnings` decides which error comes first: a missing household
    // is told before a missing name.
    const error = Object.values(updateWarnings()).find(Boolean)
    if (error) {
      rejections.value++
      return void repeatAtTop(error)
    }
    // A time that was fine when it was picked may have passed by now. This refusal has no field
    // warning and doesn't count in `rejections`.
    if (isPast(arriveTime.value, Date.now())) {
      $showToast(t('VisitorRegistration.PastTimeAlert'))
      return
    }
    return asSent(values, arriveTime.value)
  }

  /** A booking as an edit would send it. */
  const entriesOf = (known: VisitorBooking) => ({
    ...asSent(valuesOf(known), arrivalOf(known)),
    CauseTypeId: typeOf(known).id,
  })

  // `reactive` unwraps the refs, so users of the form read `form.arriveTime` without `.value`.
  return reactive({
    options,
    booking,
    values,
    type,
    tablet,
    arriveTime,
    warnings,
    rejections,
    initForm,
    follow,
    isChanged,
    selectType,
    selectTablet,
    selectDate,
    validate,
    entriesOf,
  })
}

export type VisitorForm = ReturnType<typeof useVisitorForm>
