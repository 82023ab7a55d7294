/*
 * Hands out a wallet token for a member, records which wallet account the member has bound, and
 * lets an action publish a notice about the wallet. The bindings are kept per world, while the
 * notice goes to the database, where it doesn't depend on any member.
 */
import { defineData, type Area } from '../../area.ts'
import { site } from '../../site.ts'

/** Wallet accounts by the id of their member. */
const bindingsIn = defineData(() => new Map<string, string>())

/**
 * The flags combine: `compulsion` tells the two notices that stop the user from the two that
 * don't, and `update` marks those that ask for a newer app. The keys are the values of the
 * action's input.
 */
const notices: Partial<Record<string, { label: string; entry: object }>> = {
  closed: { label: '沒有公告', entry: { open: 0 } },
  plain: { label: '一般公告', entry: { open: 1, content: '今晚 23:00 起錢包將維護一小時。' } },
  update: { label: '建議更新', entry: { open: 1, update: 1, content: '更新App就能使用最新的錢包功能。' } },
  blocked: { label: '暫停服務', entry: { open: 1, compulsion: 1, content: '錢包正在維護，請稍後再試。' } },
  forced: { label: '必須更新', entry: { open: 1, compulsion: 1, update: 1, content: '請更新App後再使用錢包。' } },
}

/**
 * Shared by the routes that bind and unbind. `as const` keeps the scheme a literal type, which a
 * plain string would lose.
 */
const binding = { path: '/v3.5/FamilyMart/PlusPay/Binding', scheme: 'CommunityUserToken' } as const

export default {
  title: '錢包',
  hosts: { wallet: site(`${import.meta.dirname}/wallet-site.html`, '會員等級說明') },
  routes: {
    core: [
      {
        method: 'GET',
        path: '/v3.5/FamilyMart/PlusPay/Token',
        scheme: 'CommunityUserToken',
        // Depends on the member's id alone, so repeated requests give the same token.
        answer: ({ member }) => ({ Token: `wallet-token-${member.id}` }),
      },
      {
        ...binding,
        method: 'POST',
        body: { PlusPayAccount: 'text' },
        // Binding again replaces the earlier account. `void` drops the map that `set` returns, so
        // the route answers with nothing.
        answer: ({ world, member, text }) => void bindingsIn(world).set(member.id, text('PlusPayAccount')),
      },
      { ...binding, method: 'DELETE', answer: ({ world, member }) => void bindingsIn(world).delete(member.id) },
    ],
  },
  actions: {
    setWalletNotice: {
      title: '設定錢包公告',
      inputs: {
        kind: {
          label: '公告',
          options: () => Object.entries(notices).map(([value, notice]) => ({ value, label: notice?.label ?? value })),
        },
      },
      // A kind that isn't in the table writes a null entry and is reported as no notice.
      run({ databases, text }) {
        const notice = notices[text('kind')]
        databases.database.write(['Bulletin', 'dovrinNoticeControl', 'android', 'plusPay'], [notice?.entry ?? null])
        return `錢包公告：${notice?.label ?? '無'}。`
      },
    },
  },
  samples: [
    { title: '錢包', address: '/walletIndex/', as: 'yijun' },
    { title: '錢包，沒有載具', address: '/walletIndex/', as: 'zhihao' },
    { title: '錢包，訪客', address: '/walletIndex/', as: 'visitor' },
  ],
} satisfies Area
