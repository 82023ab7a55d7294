/*
 * Holds a community's rules, grouped by type, with their read marks. `enter` loads them on the
 * first visit; on later ones it only marks the rule that was opened, whose id `goRulesDetail` left
 * in the notice store. Marks are set on the loaded rules themselves, and the state of a type and
 * of the whole list follows from them.
 */
import { computed, reactive, ref } from 'vue'
import { $firebaseSetCurrentScreen } from '@/base/analytics'
import { listOf } from '@/base/data'
import { statuteGetList, statuteReadAll } from '@/backend/endpoints/rules'
import { type Id } from '@/backend/http'
import { useAction } from '@/shell/page/useAction'
import { useLoad } from '@/shell/page/useLoad'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { useNoticeStore } from '../noticeStore'

async function readTypes(ComId: string) {
  const types = listOf((await statuteGetList({ ComId })).Data?.Statutelists)
  // Reactive in depth, so that setting `IsRead` on a single rule updates `isAllRead` and the dots.
  return reactive(types.map((type) => ({ ...type, Statutes: listOf(type.Statutes) })))
}

/** The rules decide, not the type's own flag, which the host can leave behind. */
export const isTypeRead = ({ Statutes }: { Statutes: { IsRead: boolean }[] }) => Statutes.every(({ IsRead }) => IsRead)

export function useRules() {
  const page = usePageNavigation()
  const store = useNoticeStore()
  const communityId = ref('')
  const {
    data: types,
    waiting,
    failure,
    load,
  } = useLoad(() => readTypes(communityId.value), [], {
    immediate: false,
    onError: () => page.backIfOffline(600),
  })
  const openTypes = reactive(new Set<Id>())
  const rules = computed(() => types.value.flatMap(({ Statutes }) => Statutes))
  // Also true while there are no types, as before the first load, since `every` holds for an empty
  // list.
  const isAllRead = computed(() => types.value.every(isTypeRead))

  function markOpenedRule() {
    // Ids can be numbers or strings, so 7 and "7" have to match. Before any rule was opened the
    // stored id is null, which becomes "null" and finds nothing.
    const rule = rules.value.find(({ StatuteId }) => String(StatuteId) === String(store.rulesData.detailId))
    if (rule) rule.IsRead = true
  }

  function enter() {
    void $firebaseSetCurrentScreen('rulesList')
    if (page.backIfOffline()) return
    // An empty list is loaded again on each visit, so a failed load gets another chance.
    if (types.value.length) markOpenedRule()
    else void load()
  }

  const { run: readAllRules } = useAction(
    async () => {
      await statuteReadAll({ ComId: communityId.value })
      // Only after the host has accepted, so that a failure leaves the marks as they were.
      for (const rule of rules.value) rule.IsRead = true
    },
    { spinner: true },
  )

  function goRulesDetail(typeId: Id, detailId: Id) {
    store.rulesData = { typeId, detailId }
    page.open('rulesDetail', { id: detailId })
  }

  return { communityId, types, openTypes, waiting, failure, isAllRead, load, enter, readAllRules, goRulesDetail }
}
