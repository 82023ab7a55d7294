/*
 * Gives a member the address of the health page, and lets the tester make a household available to
 * the phone that was added last. The action changes the household's residents in the world and
 * leaves the phone's own list alone, so the phone has to sync before it shows the household.
 */
import type { Area } from '../../area.ts'
import { Refusal } from '../../endpoint.ts'
import { householdInput } from '../../inputs.ts'
import { site } from '../../site.ts'

export default {
  title: '個人',
  hosts: { health: site(`${import.meta.dirname}/health.html`, '健康量測') },
  routes: {
    core: [
      {
        method: 'GET',
        path: '/v3/Account/HealthyMeasurement',
        scheme: 'CommunityUserToken',
        // The link uses the host that the request came in on, so it works under whatever name the
        // phone reached the server by. A member without a height gets 0.
        answer: ({ member, header }) => ({
          HealthyMeasurementUrl: `http://${header('host')}/hosts/health/?height=${member.height ?? 0}`,
        }),
      },
    ],
  },
  actions: {
    activateOnOtherPhone: {
      title: '會員在另一支手機開通戶別（再按「檢查戶別更新」）',
      inputs: { household: householdInput },
      run({ world, number }) {
        const phone = world.devices.at(-1)
        const household = world.households.find(({ id }) => id === number('household'))
        if (!phone?.member || !household) throw new Refusal(404000, '找不到已登入的手機或這個戶別')
        if (phone.households.includes(household.id)) throw new Refusal(400000, '這支手機已經有這個戶別，請選另一戶')
        // The set keeps a member who already lives there from being listed twice.
        household.residents = [...new Set([...household.residents, phone.member])]
        return `${household.note} 可以同步到最新的一支手機了。`
      },
    },
  },
  samples: [
    { title: '個人', address: '/setting/profile', as: 'yijun' },
    { title: '個人，還沒升級', address: '/setting/profile', as: 'meiling' },
    { title: '個人，訪客', address: '/setting/profile', as: 'visitor' },
  ],
} satisfies Area
