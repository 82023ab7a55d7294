import { pushVendor } from '@/backend/services/pushVendor'
import { reportAll } from '@/shell/reports'

async function dateAtVendor() {
  await pushVendor.personalize() // first, because it writes to the same vendor profile
  const user = await pushVendor.fetchUser()
  const service_account_create_date = `${new Date().toISOString().slice(0, 19)}Z`
  await pushVendor.saveUser({ ...user, customAttributes: { ...user.customAttributes, service_account_create_date } })
}

/** Reports the sign-up to the analytics services. Fire and forget. */
export async function reportRegistration() {
  await dateAtVendor().catch(() => undefined)
  reportAll('registerAccount', { source: 'App' })
}
