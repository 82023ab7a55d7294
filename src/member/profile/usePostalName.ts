import { accountSetPersonalPostalName, loadPersonalInfo } from '@/backend/endpoints/account'
import { useAppStore } from '@/backend/store/appStore'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { useAgreement } from '@/shell/page/useAgreement'

/** Saves the recipient name on parcels. Asks first if another phone has changed it. Resolves to the saved name. */
export function usePostalName(label: () => string) {
  const { withChanges } = useAgreement({
    async read() {
      const { PostalName } = await loadPersonalInfo()
      useAppStore().setPersonalInfo()
      return { Name: PostalName ?? '' }
    },
    facts: ({ Name }) => [{ label: label(), value: Name }],
  })

  return async (former: string, name: string) => {
    const { Name } = await withChanges({ Name: former }, { Name: name })
    await whileWaiting(accountSetPersonalPostalName({ Name }))
    return Name
  }
}
