import type { Area } from '../../area.ts'
import { Refusal } from '../../endpoint.ts'
import { householdInput } from '../../inputs.ts'
import { addHouseholds } from '../../world/devices.ts'
import { findDevice } from '../../world/world.ts'

export default {
  title: '戶別',
  codes: ({ serials }) =>
    serials.filter(({ expires }) => expires > Date.now()).map(({ text }) => ({ code: text, about: '開通序號' })),
  actions: {
    activateHousehold: {
      title: '管理室開通戶別',
      inputs: { household: householdInput, device: { label: '裝置代碼（留空就是最新的一支手機）' } },
      run({ world, pushes, text, number }) {
        const device = text('device') ? findDevice(world, text('device')) : world.devices.at(-1)
        if (!device) throw new Refusal(404000, '找不到這支手機')
        addHouseholds(world, device, [number('household')])
        pushes.send({ message: 'register_device' }, device.pushId)
        return `已經在手機 ${device.code} 上開通。`
      },
    },
  },
} satisfies Area
