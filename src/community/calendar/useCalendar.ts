import { computed, ref, watch } from 'vue'
import { listOf } from '@/base/data'
import { calendarGetCalendar } from '@/backend/endpoints/communityTools'
import { useAppStore } from '@/backend/store/appStore'
import { pickFromList } from '@/device/dialogs/pickers'
import { $alert } from '@/shell/dialogs/dialogs'
import { useLoad } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { activePage, replaceParams, routerOf } from '@/shell/router/views'
import { eventsByDay, initialDay, monthAfter, yearsAround } from './calendarRules'
import { t } from './texts'

async function readYear(year: number) {
  const events = (await calendarGetCalendar(year)).Data
  return Array.isArray(events) ? listOf(events) : []
}

export function useCalendar(query: Partial<Record<string, string>>) {
  const page = usePageNavigation()
  const { isInFront, view } = usePageEvents()
  const communityId = ref('')
  const selectedDate = ref(initialDay(query, Date.now()))
  /** The year in view. Turning the months doesn't change the selected day. */
  const selectedYear = ref(selectedDate.value.year)
  /** The month in view, from 0. */
  const monthIndex = ref(selectedDate.value.month - 1)
  const isFilterAllCommunity = ref(false)

  /** Those of the year in view, and of the selected day. */
  async function readEvents() {
    const years = new Set([selectedYear.value, selectedDate.value.year])
    return (await Promise.all([...years].map(readYear))).flat()
  }
  const { data, waiting, failure, load } = useLoad(readEvents, null, {
    immediate: false,
    key: () => selectedYear.value,
    onError() {
      if (!useAppStore().onLineType) page.toastAndBack(null)
      else if (activePage() === 'calendar') $alert(t('Calendar.LoadingError'), page.back)
    },
  })
  const events = computed(() =>
    eventsByDay(data.value ?? [], isFilterAllCommunity.value ? undefined : communityId.value),
  )

  /** The selected day if it lies in this month of the year in view. */
  function selectedDayIn(shownMonth: number) {
    const { year, month, day } = selectedDate.value
    return year === selectedYear.value && month === shownMonth ? day : undefined
  }

  // The address carries the view over to the page that is built after a community switch.
  watch([selectedDate, selectedYear, monthIndex, isInFront], () => {
    if (!isInFront.value) return
    const month = monthIndex.value + 1
    const shown = { year: selectedYear.value, month, day: selectedDayIn(month) ?? 1 }
    replaceParams(view.value, {}, { ...routerOf(view.value).currentRoute.query, ...shown })
  })

  async function changeYear() {
    const picked = await pickFromList({
      title: t('Calendar.ChangeYearTitle'),
      items: yearsAround(Date.now())
        .map(String)
        .map((year) => ({ value: year, text: year })),
      selected: String(selectedYear.value),
      done: t('General.Finish'),
    })
    if (!picked || Number(picked) === selectedYear.value) return
    selectedYear.value = Number(picked)
    monthIndex.value = 0
    selectedDate.value = { year: selectedYear.value, month: 1, day: 1 }
  }

  /** Whether there is a month before (-1) or after (1) the one in view. December leads on to the next year. */
  function hasMonth(step: -1 | 1) {
    const { year } = monthAfter(selectedYear.value, monthIndex.value + 1, step)
    return year === selectedYear.value || yearsAround(Date.now()).includes(year)
  }

  function turnMonth(step: -1 | 1) {
    const { year, month } = monthAfter(selectedYear.value, monthIndex.value + 1, step)
    selectedYear.value = year
    monthIndex.value = month - 1
  }

  return {
    communityId,
    selectedDate,
    selectedYear,
    selectedDayIn,
    monthIndex,
    isFilterAllCommunity,
    events,
    waiting,
    failure,
    load,
    loadOnce: () => data.value ?? load(),
    changeYear,
    hasMonth,
    turnMonth,
  }
}
