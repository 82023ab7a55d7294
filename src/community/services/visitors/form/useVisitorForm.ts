import { computed, reactive, ref, shallowRef, watch } from 'vue'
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
import { useLoad } from '@/shell/page/useLoad'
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
  const tabletList = households
    .filter(({ comId }) => comId === communityId)
    .map(({ tabletId, tabletNote }) => ({ id: String(tabletId), name: tabletNote }))
  return { tabletList, typeList, isQRcodeEnable }
}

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

const valuesOf = (booking?: VisitorBooking): Visitor & { arriveTime: number } => ({
  GuestName: booking?.GuestName ?? '',
  CellPhone: booking?.CellPhone ?? '',
  LicensePlateNumber: booking?.LicensePlateNumber ?? '',
  Remark: booking?.Remark ?? '',
  arriveTime: timeOf(booking?.BookGuest?.EstimatedTimeOfArrival) || defaultArrival(Date.now()),
})

/** The visitor as requests describe it. */
const asSent = ({ arriveTime, ...visitor }: ReturnType<typeof valuesOf>) => ({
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
})

/** The fields of a new visit, or of the booking that is passed to `initForm`. */
export function useVisitorForm(comId: () => string, { values, pickedType, pickedTablet } = visitorEntries()) {
  if (isPast(values.arriveTime, Date.now())) values.arriveTime = defaultArrival(Date.now()) // of an old draft
  const booking = shallowRef<VisitorBooking>()
  const read = (): Promise<FormOptions> => fetchData(comId(), options.data, !!booking.value)
  const options = reactive(useLoad<FormOptions | null>(read, null, { immediate: false }))
  const warnings = reactive({ ...noWarnings })
  /** Sends that the checks have stopped. From the first one on, the fields are checked while typing. */
  const rejections = ref(0)

  function typeOf(known?: VisitorBooking): Option {
    const causes = options.data?.typeList ?? []
    const ofBooking = causes.find(({ name }) => name === known?.CauseTypeName)
    return ofBooking ?? causes.find(({ id }) => id === '1') ?? { id: '1', name: t('VisitorRegistration.Guest') }
  }
  const type = computed(() => pickedType.value ?? typeOf(booking.value))
  const tablet = computed(() => {
    const own = options.data?.tabletList ?? []
    const wanted = booking.value ? String(booking.value.TabletId) : pickedTablet.value?.id
    return wanted ? own.find(({ id }) => id === wanted) : own.length === 1 ? own[0] : undefined
  })

  function updateWarnings() {
    const hasTablet = !!booking.value || !!tablet.value // one may have left the household of a booking
    return Object.assign(warnings, checkForm({ ...values, hasTablet }))
  }
  watch([values, tablet], () => rejections.value && updateWarnings())

  function initForm(edited?: VisitorBooking) {
    booking.value = edited
    pickedType.value = pickedTablet.value = undefined
    rejections.value = 0
    Object.assign(values, valuesOf(edited))
    Object.assign(warnings, noWarnings)
  }

  /** Shows what the family has changed since, except in the fields that the user has edited. */
  function follow(latest: VisitorBooking) {
    const opened = booking.value
    if (!opened) return
    const before = valuesOf(opened)
    const { arriveTime, ...texts } = valuesOf(latest)
    const isUntouched = (field: keyof typeof before) => values[field] === before[field]
    const followed = Object.fromEntries(Object.entries(texts).filter(([field]) => isUntouched(field as keyof Visitor)))
    booking.value = {
      ...opened,
      ...followed,
      CauseTypeName: pickedType.value ? opened.CauseTypeName : latest.CauseTypeName,
      BookGuest: isUntouched('arriveTime') ? latest.BookGuest : opened.BookGuest,
    }
    Object.assign(values, followed, isUntouched('arriveTime') && { arriveTime })
  }

  async function selectType() {
    const causes = options.data?.typeList.length ? options.data.typeList : [type.value]
    const picked = await pickOption(t('VisitorRegistration.SelectType'), causes, type.value)
    if (picked) pickedType.value = picked
  }

  async function selectTablet() {
    const picked = await pickOption(t('VisitorRegistration.SelectTablet'), options.data?.tabletList ?? [], tablet.value)
    if (picked) pickedTablet.value = picked
  }

  async function selectDate() {
    const picked = await pickDate({
      mode: 'datetime',
      date: new Date(values.arriveTime),
      min: new Date(),
      max: new Date(tooLate(Date.now()) - 60_000),
      minuteStep: 5,
      title: t('VisitorRegistration.ArriveTime'),
      done: t('General.Finish'),
    })
    if (!picked) return
    const refusal = arrivalRefusal(picked.getTime(), Date.now())
    if (refusal) $showToast(refusal)
    else values.arriveTime = roundDown(picked.getTime())
  }

  /** Returns the visitor as requests describe it, or shows the first error. */
  function validate() {
    values.CellPhone = fullPhone(values.CellPhone)
    const error = Object.values(updateWarnings()).find(Boolean)
    if (error) {
      rejections.value++
      return void repeatAtTop(error)
    }
    if (isPast(values.arriveTime, Date.now())) {
      $showToast(t('VisitorRegistration.PastTimeAlert'))
      return
    }
    return asSent(values)
  }

  /** A booking as an edit would send it. */
  const entriesOf = (known: VisitorBooking) => ({ ...asSent(valuesOf(known)), CauseTypeId: typeOf(known).id })

  return reactive({
    options,
    booking,
    values,
    type,
    tablet,
    warnings,
    rejections,
    initForm,
    follow,
    selectType,
    selectTablet,
    selectDate,
    validate,
    entriesOf,
  })
}

export type VisitorForm = ReturnType<typeof useVisitorForm>
