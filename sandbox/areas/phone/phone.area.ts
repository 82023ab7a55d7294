/*
 * Lets a tester change the state of the simulated phone: which other apps it has, whether it can
 * open documents, and where its calendar fails. The actions only change the data of `standIns.ts`,
 * and the app sees the result when it next asks the `/phone` routes.
 */
import type { Area } from '../../area.ts'
import { Refusal } from '../../endpoint.ts'
import { calendarSetting, documentSetting, installedPackages, otherApps } from './standIns.ts'

/**
 * The values are stored as they are in `failingStep`; `none` is also what that setting starts
 * with.
 */
const calendarFaults = [
  { value: 'listCalendars', label: '讀不到行事曆' },
  { value: 'createCalendar', label: '無法建立行事曆' },
  { value: 'createEvent', label: '無法加入行程' },
  { value: 'none', label: '恢復正常' },
]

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
        // `delete` returns true only if the app was installed, so this one call both tests and
        // removes. Adding is reached only when there was nothing to remove.
        if (installedPackages(world).delete(app.package)) return `已經移除${app.name}。`
        installedPackages(world).add(app.package)
        return `已經安裝${app.name}。`
      },
    },
    toggleDocumentViewer: {
      title: '移除或裝回開啟文件的App',
      run({ world }) {
        const setting = documentSetting(world)
        // Changes the stored object in place, the same one that `/phone/documents` answers with.
        setting.lacksViewer = !setting.lacksViewer
        return setting.lacksViewer ? '已經移除，建商公告的附檔會打不開。' : '已經裝回。'
      },
    },
    setCalendarFault: {
      title: '手機行事曆發生錯誤',
      inputs: { step: { label: '錯誤', options: () => calendarFaults } },
      run({ world, text }) {
        calendarSetting(world).failingStep = text('step')
        return '下次加入行事曆時生效，例如預約公設之後。'
      },
    },
  },
} satisfies Area
