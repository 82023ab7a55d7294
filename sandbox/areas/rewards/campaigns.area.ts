/*
 * Plays the pushes that warn of the loss of community services or announce it, and lists samples
 * of the pages about them and of the campaigns. Both pushes come from `announceRemoval`, which
 * differs only by feature name and by the days left. The samples put the same kinds of dates into
 * their addresses.
 */
import type { Area } from '../../area.ts'
import { Refusal, type Request } from '../../endpoint.ts'
import { inDays } from '../../world/time.ts'
import { dateText } from '../../world/world.ts'

/**
 * The keys are sent as `FeatureName`, and the awakeUser sample addresses contain them too.
 */
const awayTitles = { awakeUserRight: '社區服務權限解除預告', disableAccess: '社區服務權限解除通知' }

/** A phone that hasn't opened the app for months is about to lose its households, or loses them today. */
const announceRemoval = (FeatureName: keyof typeof awayTitles, days: number) => ({
  title: `推播：${awayTitles[FeatureName]}`,
  run({ pushes }: Pick<Request, 'pushes'>) {
    // Worked out at each push, so the days count from the moment the action runs.
    const removal = inDays(days)
    const Details = {
      ReleaseTabletDate: dateText(removal),
      DayOfTheWeek: new Date(removal).getDay(),
      AppPushTime: dateText(Date.now()),
    }
    const message = '您有一段時間沒有開啟 Dovrin 了，請查看社區服務的使用權限。'
    const apps = pushes.send({ title: awayTitles[FeatureName], message, additionalData: { FeatureName, Details } })
    // `send` returns how many apps it reached; with none the action fails instead of reporting
    // success.
    if (!apps) throw new Refusal(404000, '沒有開著的 App 可以收推播')
    return `已推播給 ${apps} 支手機。`
  },
})

/**
 * Encoded so that the date stays a single part of the path. The samples call this when the module
 * loads, unlike `run`, which takes its dates at each push.
 */
const day = (days: number) => encodeURIComponent(dateText(inDays(days)))

export default {
  title: '活動與用戶權益通知',
  actions: {
    announceRemoval: announceRemoval('awakeUserRight', 7),
    removeRights: announceRemoval('disableAccess', 0),
  },
  samples: [
    { title: '活動專區', address: '/campaign-banner', as: 'yijun' },
    { title: '活動專區：社區充電', address: '/campaign-banner/2', as: 'visitor', showsErrors: true },
    {
      title: '社區服務權限解除預告',
      address: `/awakeUser/awakeUserRight/${day(7)}/${new Date(inDays(7)).getDay()}/${day(0)}`,
      as: 'yijun',
    },
    {
      title: '社區服務權限解除通知',
      address: `/awakeUser/disableAccess/${day(0)}/${new Date().getDay()}/${day(0)}`,
      as: 'yijun',
    },
  ],
} satisfies Area
