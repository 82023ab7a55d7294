/*
 * Lets a member choose a community and one of its households, has a serial created for that
 * household, and hands the serial out by copying or sharing. The choices sit in a store, while the
 * current community and household are computed from them and the fetched rows, so a choice that no
 * longer fits gives way to a fallback. The serial is tied to that pair of ids. `load` fetches the
 * rows before it asks for a serial, since the request needs a household from them.
 */
import { computed } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { $sleep, joinTexts } from '@/base/data'
import { launchLink } from '@/base/launchLink'
import { tabletGetUserCommunityTablet, validDeviceCreateSN } from '@/backend/endpoints/households'
import { shortLink } from '@/backend/endpoints/shortLinks'
import { dataOf, listFrom, type Id } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { pickFromList } from '@/device/dialogs/pickers'
import { copyWithToast } from '@/shell/dialogs/copyWithToast'
import { $disconnectionShowToast, $showToast } from '@/shell/dialogs/dialogs'
import { shareOrCopy } from '@/shell/dialogs/shareOrCopy'
import { useAction } from '@/shell/page/useAction'
import { useLoad } from '@/shell/page/useLoad'
import { useInviteFamilyStore } from '../inviteFamilyStore'
import { isShareable } from '../restorable'
import { t } from './texts'

interface Choice {
  id: string
  name: string
}

const log = (button: string) => void $firebaseLogEvent('戶別序號邀請', `邀請家庭成員頁_button_${button}`)

/** Resolves to the picked entry, or to undefined if the choice stays as it is. */
async function pickOther(title: string, entries: Choice[], selected?: string) {
  const items = entries.map(({ id, name }) => ({ value: id, text: name }))
  const picked = await pickFromList({ title, items, selected, done: t('General.Choose') })
  // Picking the entry that is already selected also gives undefined, so callers leave the store
  // untouched.
  return entries.find(({ id }) => id === picked && id !== selected)
}

export function useInviteFamily() {
  const store = useAppStore()
  const remembered = useInviteFamilyStore()
  const rows = useLoad(async () => listFrom(await tabletGetUserCommunityTablet()), null, { immediate: false })

  const communities = computed(() =>
    (store.comInfo ?? [])
      .filter(({ id, community }) => isShareable({ com_id: id, community }))
      .map(({ id, community }) => ({ id, name: community })),
  )
  const community = computed(() => {
    const withId = (wanted?: string) => communities.value.find(({ id }) => id === wanted)
    // The remembered community wins, then the default one, then the first shareable one. An id
    // that `isShareable` has filtered out matches nothing and falls through; with an empty list
    // the result is undefined.
    return withId(remembered.inviteFamilyCommunity.id) ?? withId(store.defaultCommunity?.id) ?? communities.value[0]
  })
  // Ids are compared and remembered as strings, so a row with `tablet_id` 3 gets the id "3", while
  // `TabletId` keeps the host's own form for the request.
  const households = computed(() =>
    (rows.data.value ?? [])
      .filter(({ id }: { id: Id }) => String(id) === community.value?.id)
      .map(({ tablet_id, tablet_note }) => ({ id: String(tablet_id), name: tablet_note, TabletId: tablet_id })),
  )
  const household = computed(
    () => households.value.find(({ id }) => id === remembered.inviteFamilyTablet.id) ?? households.value[0],
  )

  async function createSerial() {
    // The empty string means that there is no serial, and `copySerial` and `prepareShare` both
    // stop on it.
    if (!community.value || !household.value) return ''
    const body = { ComId: community.value.id, TabletId: household.value.TabletId }
    const { Serial } = dataOf(await validDeviceCreateSN(body))
    await $sleep(1000)
    return Serial
  }

  // A serial opens one household, so the key drops it as soon as another one is chosen.
  const created = useLoad(createSerial, '', {
    immediate: false,
    reloads: false,
    key: () => [community.value?.id, household.value?.id],
  })
  const isGenerating = computed(() => rows.waiting.value || created.waiting.value)
  // Hides the previous serial while the rows or a new serial are on their way, so it can't be
  // copied or shared in the meantime.
  const serial = computed(() => (isGenerating.value ? '' : created.data.value))

  async function load() {
    created.data.value = '' // may have been used since
    await rows.load()
    // An empty list still gets here, and `createSerial` then returns early because there is no
    // household.
    if (rows.data.value) await created.load()
  }

  async function chooseCommunity() {
    if (!store.onLineType) return $disconnectionShowToast()
    if (!communities.value.length) return $showToast(t('InviteFamily.NoInviteableCommunity'))
    const picked = await pickOther(t('InviteFamily.SelectCommunity'), communities.value, community.value?.id)
    if (!picked) return
    remembered.inviteFamilyCommunity = picked
    // The earlier household belongs to the other community, so `household` falls back to the first
    // one of the new community.
    remembered.inviteFamilyTablet = { name: '', id: '' }
  }

  async function chooseHousehold() {
    if (!store.onLineType) return $disconnectionShowToast()
    // Taken before the dialog opens, so the household is stored with the community whose list was
    // offered. Storing both also pins a community that was only a fallback until now.
    const current = community.value
    const picked = await pickOther(t('RestoreTablet.Title'), households.value, household.value?.id)
    if (!picked || !current) return
    remembered.inviteFamilyCommunity = current
    remembered.inviteFamilyTablet = { name: picked.name, id: picked.id }
  }

  async function copySerial() {
    if (!serial.value) return
    log('複製戶別開通序號')
    await copyWithToast(serial.value)
  }

  async function prepareShare() {
    // Read once, so that the text and the link carry the same serial even if the choice changes
    // during the request.
    const serialNum = serial.value
    if (!serialNum) return
    log('分享序號連結邀請家庭成員')
    const text = [
      t('InviteFamily.shareSerialNumberContent1'),
      joinTexts([community.value?.name, household.value?.name], ' - '),
      t('InviteFamily.shareSerialNumberContent2'),
      serialNum,
      t('InviteFamily.shareSerialNumberContent3'),
    ].join('')
    const { ShortLink: url } = dataOf(await shortLink({ url: launchLink('acceptInvite', { serialNum }) }))
    return () => shareOrCopy({ text, url })
  }
  const { run: share } = useAction(prepareShare, { spinner: true, errors: { default: $disconnectionShowToast } })

  return {
    rows,
    load,
    community,
    household,
    chooseCommunity,
    chooseHousehold,
    serial,
    isGenerating,
    serialFailure: created.failure,
    renewSerial: created.load,
    copySerial,
    share,
  }
}
