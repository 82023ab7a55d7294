import { t } from '@/i18n/messages'
import { deviceAlert } from '../dialogs/dialogs'
import type { ScriptPart } from '../platform'
import type { OtherAppsPlugin } from './otherApps'

async function findApp(packageName: string) {
  const answer = await fetch(`${import.meta.env.VITE_PHONE_STAND_INS}apps`)
  const apps = (await answer.json()) as { package: string; name: string }[]
  return apps.find((app) => app.package === packageName)
}

/** Stands in for the apps that the sandbox has "installed": a dialog shows the address that the app would get. */
export const otherApps: ScriptPart<OtherAppsPlugin> = {
  check: async (app) => ({ isInstalled: Boolean(await findApp(app.package)) }),
  async start(app) {
    const title = (await findApp(app.package))?.name ?? app.package
    void deviceAlert({ title, message: app.address ?? app.package, button: t('General.Ok') })
  },
}
