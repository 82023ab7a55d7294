const typeNames = { 1: 'Google', 2: 'FaceBook', 4: 'Apple' }

type SocialType = keyof typeof typeNames

/** A social account that belongs to a phone account. Its data moves over step by step. */
export interface SocialLink {
  id: string
  type: SocialType
  /** The provider's user id. */
  userId: string
  email: string
  /** When the data transfer ends. */
  movedAt: number
  failed: string[]
}

const steps = {
  優先移轉資料: ['社區戶別', '點數與優惠券'],
  其他資料: ['收藏', '生活服務訂單', '討論與投票紀錄'],
}

const movingTime = 60_000

export const createLink = (about: Pick<SocialLink, 'type' | 'userId' | 'email'>): SocialLink => ({
  ...about,
  id: `${about.type}-${about.userId}`,
  movedAt: Date.now() + movingTime,
  failed: [],
})

export const linkOfYijun: SocialLink = {
  ...createLink({ type: 1, userId: 'google-yijun', email: 'yijun.lin@example.com' }),
  movedAt: 0,
  failed: ['收藏'],
}

export const linkOfJiahao: SocialLink = {
  ...createLink({ type: 2, userId: 'facebook-jiahao', email: 'jiahao.hsu@example.com' }),
  movedAt: 0,
}

export const isMoving = ({ movedAt }: SocialLink) => movedAt > Date.now()

/** Retries the failed steps. */
export function restart(link: SocialLink) {
  if (link.failed.length) Object.assign(link, { failed: [], movedAt: Date.now() + movingTime })
}

/** The transfer's progress, in the response format. */
export const transferOf = (link: SocialLink) => ({
  ServiceAccountTypeName: typeNames[link.type],
  ServiceAccountEMail: link.email,
  TransferData: Object.entries(steps).map(([TransferTitleName, names]) => ({
    TransferTitleName,
    TransferDataList: names.map((TransferScheduleName) => ({
      TransferScheduleName,
      TransferStatus: link.failed.includes(TransferScheduleName) ? -1 : isMoving(link) ? 0 : 1,
    })),
  })),
})
