/*
 * Adds one more member card and one more person to a new world, and lists samples for the card
 * holder's list and detail pages.
 */
import type { Area } from '../../area.ts'
import welcome from '../../welcome.json' with { type: 'json' }
import { createPerson } from '../../world/people.ts'
import { inDays } from '../../world/time.ts'

/**
 * Shared by the samples that open a single card; the two that open the list go without it.
 */
const prepare = 'cacheMemberCards'

export default {
  title: '行動卡夾',
  seed(world) {
    world.cards.push({
      id: 6,
      owner: 'yijun',
      name: '林怡君',
      template: 1,
      code: 'HR19660925',
      codeType: 1,
      created: inDays(-90),
    })
    // Seeded without a household, card or recipient name, so that the empty list has someone to
    // show it.
    world.people.push(
      createPerson({
        id: 'yuxuan',
        name: '吳雨萱',
        about: '會員，還沒有戶別、會員卡和收件姓名',
        phone: '0918110926',
        password: welcome.password,
        referralCode: 'YX0926',
      }),
    )
  },
  samples: [
    { title: '行動卡夾', address: '/zoduzavo/memberCards', as: 'yijun' },
    { title: '行動卡夾，還沒有卡片和收件姓名', address: '/zoduzavo/memberCards', as: 'yuxuan' },
    { title: '會員卡，同一家店的兩個卡號', address: '/zoduzavo/memberCardDetail/1', as: 'yijun', prepare },
    { title: '會員卡，QR code', address: '/zoduzavo/memberCardDetail/2', as: 'yijun', prepare },
    { title: '會員卡，其他店家', address: '/zoduzavo/memberCardDetail/999/A0012345', as: 'yijun', prepare },
    { title: '會員卡，家人分享的、沒有載具', address: '/zoduzavo/memberCardDetail/1', as: 'zhihao', prepare },
  ],
} satisfies Area
