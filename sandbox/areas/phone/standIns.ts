import { defineData } from '../../area.ts'
import type { Route } from '../../endpoint.ts'
import { payByWalletCode } from '../homeservice/orders/payments.ts'

export const otherApps = [
  { package: 'com.zqt.intercom', name: 'Dovrin對講機' },
  { package: 'com.company.voip', name: '建商對講機' },
  { package: 'com.hesen.life', name: '禾森生活' },
  { package: 'com.esunbank', name: '玉山銀行' },
]

export const installedPackages = defineData(() => new Set<string>())

export const notificationSetting = defineData(() => ({ isDenied: false }))

export const calendarSetting = defineData(() => ({ failingStep: 'none' }))

export const documentSetting = defineData(() => ({ lacksViewer: false }))

/** What the payment sheet answers for each choice. Payment routes should accept only the first token. */
const cards = [
  { text: 'Visa •••• 4242', prime: 'prime-accepted' },
  { text: 'Mastercard •••• 0002（銀行會拒絕）', prime: 'prime-declined' },
  { text: '沒有取得付款憑證' },
  { text: '付款時發生錯誤', errorCode: 'FAILED' },
  { text: '這支手機不支援', errorCode: 'UNAVAILABLE' },
]

/** What the app asks for in a browser, in place of the phone's other apps and its payment sheet. */
export const phoneRoutes: Route[] = [
  {
    method: 'GET',
    path: '/phone/apps',
    bare: true,
    answer: ({ world }) => otherApps.filter((app) => installedPackages(world).has(app.package)),
  },
  { method: 'GET', path: '/phone/notifications', bare: true, answer: ({ world }) => notificationSetting(world) },
  { method: 'GET', path: '/phone/calendar', bare: true, answer: ({ world }) => calendarSetting(world) },
  { method: 'GET', path: '/phone/documents', bare: true, answer: ({ world }) => documentSetting(world) },
  { method: 'GET', path: '/phone/cards', bare: true, answer: () => cards },
  { method: 'POST', path: '/phone/wallet-payments', body: { qrCode: 'text' }, answer: payByWalletCode },
]
