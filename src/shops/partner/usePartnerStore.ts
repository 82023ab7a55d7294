/*
 * Loads one partner store for its page and handles the identity card shown over it and the link to
 * the report form. The store is read when the page is entered, unless it is there already. Screen
 * names are reported with the store's name, so they follow a successful load.
 */
import { ref } from 'vue'
import { $firebaseLogEvent, $firebaseSetCurrentScreen } from '@/base/analytics'
import { EnvConfig } from '@/base/env'
import { brellanStoreById } from '@/backend/endpoints/partnerStores'
import { dataOf, url } from '@/backend/http'
import { openExternalLink } from '@/navigation/browser/outsideLinks'
import { useLoad } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { getDistance } from '../distance'
import { getPosition } from './memberPosition'

export function usePartnerStore(Id: string) {
  const page = usePageNavigation()
  const isIdCardShow = ref(false)
  // `store` is declared below, so this may be called only after setup has passed that line.
  const setScreen = (name: string) => void $firebaseSetCurrentScreen(`${name}-${store.value?.Name ?? ''}`)

  const { data: store, ...request } = useLoad(async () => dataOf(await brellanStoreById({ Id })), null, {
    immediate: false,
    onError: () => page.backIfOffline(1000),
  })

  async function load() {
    await request.load()
    // A load that brought no store has no name to report.
    if (store.value) setScreen('社區特約')
  }
  usePageEvents({ pageAfterIn: () => store.value ?? load() })

  function goReport() {
    void $firebaseLogEvent('appointed_store', '我要通報')
    const { Name = '', Area } = store.value ?? {}
    const query = url`?usp=pp_url&entry.1682033502=${Name}&entry.248733842=${Area ?? ''}`
    void openExternalLink(EnvConfig.PartnerReportUrl + query)
  }

  async function showIdCard() {
    // A second tap while the card is open would report the same showing twice.
    if (!store.value || isIdCardShow.value) return
    const { Name, Location } = store.value
    isIdCardShow.value = true
    void $firebaseLogEvent('特約出示識別', Name)
    setScreen('社區特約識別證')
    // Comes after the card is shown, because the phone may take up to five seconds. `getPosition`
    // falls back to the household or the city centre, so the reported distance isn't necessarily
    // the phone's.
    if (Location) void $firebaseLogEvent('特約識別證使用定位', `${Name}-${getDistance(await getPosition(), Location)}`)
  }

  function closeIdCard() {
    isIdCardShow.value = false
    setScreen('社區特約')
  }

  // `load` has to follow `...request`, to replace the plain one with the one that reports the
  // screen.
  return { store, ...request, load, goReport, isIdCardShow, showIdCard, closeIdCard }
}
