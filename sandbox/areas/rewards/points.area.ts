import type { Area } from '../../area.ts'
import { memberInput, requirePositive } from '../../inputs.ts'
import { addPoints, pointBatches, pointsOf } from '../../world/memberLedger.ts'
import { dateText } from '../../world/world.ts'

export default {
  title: '會員點數',
  routes: {
    core: [
      {
        method: 'GET',
        path: '/Bonus/BonusValidityPeriod',
        scheme: 'CommunityUserToken',
        answer: ({ world, member }) => ({
          BonusSum: pointsOf(world, member.id),
          Bonus: pointBatches(world, member.id).map(({ points, expires }) => ({
            ValidDate: dateText(expires),
            Value: points,
          })),
        }),
      },
    ],
  },
  actions: {
    addMemberPoints: {
      title: '贈送 Mobbo幣',
      inputs: { member: memberInput, points: { label: '點數', initial: '100' } },
      run({ world, text, number }) {
        addPoints(world, text('member'), requirePositive(number('points')), '活動贈點')
        return `這位會員現在有 ${pointsOf(world, text('member'))} 點。`
      },
    },
  },
} satisfies Area
