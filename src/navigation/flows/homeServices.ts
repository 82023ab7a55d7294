import { EnvConfig } from '@/base/env'
import { mainGetServiceIdByProcessMode } from '@/backend/endpoints/services'
import { url } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { $alert } from '@/shell/dialogs/dialogs'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { openPage } from '@/shell/router/views'
import { openStorefront, type Source } from '../links/webTargets'
import { t } from '../texts'

const logisticsModes = ['KTJLogistic', 'TCatLogistic', 'HCTLogistic']

/** Opens the parcel delivery service, or the list of such services if it can't be found. */
export async function openLogistics(source: Source) {
  const search = mainGetServiceIdByProcessMode({ ServiceProcessMode: logisticsModes })
  const answer = await whileWaiting(search).catch(() => null)
  const id = answer?.Data?.[0]?.ServiceMainProcessModeServiceId
  const path = id
    ? url`category/-1/${id}/purchase?step=0`
    : url`serviceList?category=${EnvConfig.ECommerceLogisticCategoryId}&mainTab=1`
  return openStorefront(path, source)
}

/** Opens the home service catalogue and clears any earlier booking. */
export function goServiceList(regionId?: string, typeId?: string) {
  const store = useAppStore()
  if (store.communityPoc) return $alert(t('General.CommunityPocBlockAlert'))
  store.serviceData.selectType = ''
  store.clearServiceDataAllData()
  // The category comes first in the path, so a region alone would be read as a category.
  return openPage('serviceCgyList', { regionId, typeId: regionId ? typeId || '0' : typeId })
}
