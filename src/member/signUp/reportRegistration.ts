import { pushVendor } from '@/backend/services/pushVendor'
import { reportAll } from '@/shell/reports'

async function dateAtVendor() {
  await pushVendor.personalize() // writes to the same record
  const user = await pushVendor.fetchUser()
  const service_account_create_date = `${new Date().toISOString().slice(0, 19)}Z`
  await pushVendor.saveUser({ ...user, customAttributes: { ...user.customAttributes, service_account_create_date } })
}

/** Tells everybody who counts new members. Nobody waits for it. */
export async function reportRegistration() {
  await dateAtVendor().catch(() => undefined)
  reportAll('registerAccount', { source: 'App' })
}
