/*
 * Lets a tester choose how push messages fail and switch the phone's notification permission, and
 * lists samples of the notification check pages. Both actions change state kept for the world, so
 * a choice lasts until the next action changes it.
 */
import type { Area } from '../../area.ts'
import { pushTroubleIn } from '../../world/pushTrouble.ts'
import { notificationSetting } from '../phone/standIns.ts'

const troubles = [
  { value: 'lost', label: '完全收不到' },
  { value: 'staleToken', label: '更新推播代碼後恢復' },
  { value: 'staleDevice', label: '重新註冊裝置後恢復' },
  { value: 'none', label: '正常' },
]

/**
 * Encoded once here because the note contains spaces and Chinese characters and is placed in a
 * query string.
 */
const activated = `tabletNote=${encodeURIComponent('B 棟 12 樓之 3')}`

export default {
  title: '推播檢查',
  actions: {
    setPushTrouble: {
      title: '檢測推播與離開戶別的推播',
      inputs: { trouble: { label: '狀況', options: () => troubles } },
      run({ world, text }) {
        const trouble = text('trouble')
        const state = pushTroubleIn(world)
        state.areAllLost = trouble === 'lost'
        // Clearing first keeps an earlier choice from lingering: "none" and "lost" leave the map
        // empty, while the two stale choices refill it for the devices known at this moment.
        state.byDevice.clear()
        if (trouble === 'staleToken' || trouble === 'staleDevice')
          for (const { code } of world.devices) state.byDevice.set(code, trouble)
        return `推播現在${troubles.find(({ value }) => value === trouble)?.label ?? '正常'}。`
      },
    },
    togglePushPermission: {
      title: '開啟或關閉手機的通知權限',
      run({ world }) {
        const setting = notificationSetting(world)
        setting.isDenied = !setting.isDenied
        return setting.isDenied ? '通知權限已關閉。' : '通知權限已開啟。'
      },
    },
  },
  samples: [
    { title: '通知檢查', address: '/setting/notificationCheck', as: 'yijun' },
    { title: '通知檢查（剛開通戶別）', address: `/setting/notificationCheck?${activated}`, as: 'yijun' },
    { title: '通知正常', address: `/setting/notificationDesc/success?${activated}`, as: 'yijun' },
    { title: '收不到通知', address: '/setting/notificationDesc/fail', as: 'yijun' },
  ],
} satisfies Area
