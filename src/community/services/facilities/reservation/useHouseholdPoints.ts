/*
 * Loads the member's households in one community with their point balances and keeps which one is
 * chosen. read joins each household row with a member balance that is asked for separately. The
 * loaded list and the chosen id determine selected, and balances follows from that, so a new
 * choice or a reload updates both. The list stays null until the caller starts the request.
 */
import { computed, ref } from 'vue'
import { listOf, sum } from '@/base/data'
import { constructionPoints } from '@/backend/endpoints/construction'
import { tabletPointGetTabletPoint } from '@/backend/endpoints/households'
import { askHost, listFrom, rethrow, type Id } from '@/backend/http'
import type { HouseholdPoints } from '@/backend/records/households'
import { useAppStore } from '@/backend/store/appStore'
import { isSeniorClubCommunity } from '@/community/households/restorable'
import { pickFromList } from '@/device/dialogs/pickers'
import { useLoad } from '@/shell/page/useLoad'
import { t } from '../texts'
import { balanceOf, pointNames } from './bookingPoints'

/** `memberPoint` is null outside a senior club, and for a household that has none. */
type Household = HouseholdPoints & { memberPoint: number | null }

/** The member's households in a community with their balances, and the one that is chosen. */
export function useHouseholdPoints(comId: string) {
  const store = useAppStore()
  const isSeniorClub = isSeniorClubCommunity(store.comInfo?.find(({ id }) => id === comId)?.community ?? '')

  async function fetchMemberPointByTablet(tabletId: Id) {
    // Without a builder id from either source nothing is asked, and the null makes balances use
    // the household's common points.
    const builderId = store.constructionMainId || store.selectedConstruction?.construction_main_id
    if (!isSeniorClub || !builderId) return null
    return askHost(constructionPoints(builderId, tabletId), {
      // Missing or non-numeric points count as 0. Null is kept for a household without a member
      // balance, as balances treats the two differently.
      yes: ({ Data }) => Number(Data?.Points) || 0,
      no: () => null,
      unknown: rethrow, // or the resident would seem to have none
    })
  }

  async function read(): Promise<Household[]> {
    // The ids are compared as text, since comId is a string and Com_id may be a number.
    const own = listFrom(await tabletPointGetTabletPoint()).filter(({ Com_id }) => String(Com_id) === comId)
    // If one lookup fails, the whole read fails, so no household is listed with a wrong balance.
    return Promise.all(own.map(async (row) => ({ ...row, memberPoint: await fetchMemberPointByTablet(row.Tablet_id) })))
  }

  const { data: tabletList, ...request } = useLoad<Household[] | null>(read, null, { immediate: false })
  const chosenId = ref<string>()
  // The first household stands in until one is chosen, and also when a reload no longer contains
  // the chosen one.
  const selected = computed(
    () => tabletList.value?.find(({ Tablet_id }) => String(Tablet_id) === chosenId.value) ?? tabletList.value?.[0],
  )
  // A member balance of 0 stays 0 here, because only null or undefined falls through to the common
  // points.
  const balances = computed(() => ({
    common: selected.value?.memberPoint ?? balanceOf(selected.value, pointNames.common),
    cash: balanceOf(selected.value, pointNames.cash),
  }))

  // Outside a senior club the label adds up all kinds of points, so 30 and 20 are shown as 50,
  // while balances keeps common and cash apart.
  function labelOf({ Tablet_note: tabletNote, PointDetail, memberPoint }: Household) {
    if (isSeniorClub) return t('FacilityReservation.TabletMemberPoint', { tabletNote, totalPoint: memberPoint ?? 0 })
    const totalPoint = sum(listOf(PointDetail).map(({ point }) => point))
    return t('FacilityReservation.TabletPoint', { tabletNote, totalPoint })
  }

  async function select() {
    if (!tabletList.value || !selected.value) return
    const picked = await pickFromList({
      title: t('FacilityReservation.PleaseChooseTabletName'),
      items: tabletList.value.map((household) => ({ value: String(household.Tablet_id), text: labelOf(household) })),
      selected: String(selected.value.Tablet_id),
      done: t('General.Finish'),
    })
    if (picked) chosenId.value = picked
  }

  return { ...request, tabletList, selected, balances, isSeniorClub, select }
}
