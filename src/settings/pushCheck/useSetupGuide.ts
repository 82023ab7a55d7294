import { deviceGetFaqInfo } from '@/backend/endpoints/devices'
import { dataOf } from '@/backend/http'
import { Browser } from '@/navigation/browser/browser'
import { useAction } from '@/shell/page/useAction'
import { t } from './texts'

/** Opens the guide to turning on notifications for this phone model. */
export const useSetupGuide = () =>
  useAction(
    async () => {
      const address = dataOf(await deviceGetFaqInfo())
      return () => Browser(address, { title: t('NotificationCheck.FaqTitle'), trusted: true })
    },
    { spinner: true },
  ).run
