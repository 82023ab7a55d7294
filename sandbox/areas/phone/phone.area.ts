import type { Area } from '../../area.ts'
import { Refusal } from '../../endpoint.ts'
import { installedPackages, otherApps } from './standIns.ts'

export default {
  title: '手機',
  actions: {
    toggleApp: {
      title: '安裝或移除其他App',
      inputs: {
        app: { label: 'App', options: () => otherApps.map((app) => ({ value: app.package, label: app.name })) },
      },
      run({ world, text }) {
        const app = otherApps.find((known) => known.package === text('app'))
        if (!app) throw new Refusal(404000, '找不到這個App')
        if (installedPackages(world).delete(app.package)) return `已經移除${app.name}。`
        installedPackages(world).add(app.package)
        return `已經安裝${app.name}。`
      },
    },
  },
} satisfies Area
