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

async function readEvents(year: number) {
  const events = (await calendarGetCalendar(year)).Data
  return Array.isArray(events) ? listOf(events) : []
}

export function useCalendar(query: Partial<Record<string, string>>) {
  const page = usePageNavigation()
  const { isInFront, view } = usePageEvents()
  const communityId = ref('')
  const selectedDate = ref(initialDay(query, Date.now()))
  const selectedYear = computed(() => selectedDate.value.year)
  /** The month in view, from 0. Swiping doesn't change the selected day. */
  const monthIndex = ref(selectedDate.value.month - 1)
  const isFilterAllCommunity = ref(false)

  const { data, waiting, failure, load } = useLoad(() => readEvents(selectedYear.value), null, {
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

  // The address carries the view over to the page that is built after a community switch.
  watch([selectedDate, monthIndex, isInFront], ([{ year, month, day }, index]) => {
    if (!isInFront.value) return
    const shown = { year, month: index + 1, day: month === index + 1 ? day : 1 }
    replaceParams(view.value, {}, { ...routerOf(view.value).currentRoute.query, ...shown })
  })

  function showMonth(year: number, month: number) {
    selectedDate.value = { year, month, day: 1 }
    monthIndex.value = month - 1
  }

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
    showMonth(Number(picked), 1)
  }

  /** Whether there is a month before (-1) or after (1) the one in view. December leads on to the next year. */
  function hasMonth(step: -1 | 1) {
    const { year } = monthAfter(selectedYear.value, monthIndex.value + 1, step)
    return year === selectedYear.value || yearsAround(Date.now()).includes(year)
  }

  function turnMonth(step: -1 | 1) {
    const { year, month } = monthAfter(selectedYear.value, monthIndex.value + 1, step)
    if (year === selectedYear.value) monthIndex.value = month - 1
    else showMonth(year, month)
  }

  return {
    communityId,
    selectedDate,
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
