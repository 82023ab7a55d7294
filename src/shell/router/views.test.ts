import { beforeEach, expect, it, vi } from 'vitest'
import type { PageRoute } from '@/base/pagePaths'
import { $appUpdateConfirm } from '../dialogs/dialogs'
import { defineRoutes } from './defineRoutes'
import { loginScreenOpen, serviceScreenOpen } from './screens'
import { openPage, openPageByText } from './views'

const router = vi.hoisted(() => ({ allowPageChange: true, currentRoute: {}, navigate: vi.fn() }))
vi.mock('framework7-vue', () => ({
  f7: { views: { get: () => ({ router }) }, routes: [{ name: 'postal' }, { name: 'billDetail' }] },
}))
vi.mock('../dialogs/dialogs')

beforeEach(() => {
  vi.clearAllMocks()
  router.currentRoute = { name: 'index' }
})

it('passes numbers as text and leaves empty parameters out', async () => {
  await openPage('postal', { comId: 18091001, tab: 0 })
  await openPage('postal', { comId: '', tab: undefined })
  await openPageByText('billDetail', { billId: 'a/b' })
  expect(router.navigate.mock.calls.map(([target]) => target.params)).toEqual([
    { comId: '18091001', tab: '0' },
    {},
    { billId: 'a%2Fb' },
  ])
})

it('builds a page anew that is in front already, but not one with other parameters', async () => {
  router.currentRoute = { name: 'billDetail', params: { billId: '1/2' }, route: {} }
  await openPage('billDetail', { billId: '1/2' }, { query: { comId: 7 } })
  await openPage('billDetail', { billId: 2 })
  router.currentRoute = { name: 'postal', params: { comId: undefined, tab: undefined }, route: { keepAlive: true } }
  await openPage('postal')
  expect(router.navigate.mock.calls.map(([, options]) => options.reloadCurrent)).toEqual([true, false, false])
})

it('offers the update for a page that is unknown or not in this version', async () => {
  await openPageByText('timeMachine')
  await openPage('calendar')
  // @ts-expect-error: a mistyped name
  await openPage('calender')
  // @ts-expect-error: a mistyped path
  await loginScreenOpen('/member/memberLogn')
  // @ts-expect-error: a mistyped name
  await serviceScreenOpen('serviceOptions')
  expect($appUpdateConfirm).toHaveBeenCalledTimes(5)
  expect(router.navigate).not.toHaveBeenCalled()
})

/** Never called: the type check fails if one of these mistakes compiles. */
export const typeErrors = (route: PageRoute<'calendar'>, id?: string) => [
  // @ts-expect-error: the parameters are required
  openPage('billDetail'),
  // @ts-expect-error: a required parameter may be undefined
  openPage('billDetail', { billId: id }),
  // @ts-expect-error: a mistyped parameter
  openPage('postal', { comid: id }),
  // @ts-expect-error: the page has no parameters
  openPage('calendar', { id }),
  // @ts-expect-error: nor can it read any
  route.params.id,
  // @ts-expect-error: the service screen passes no parameters
  serviceScreenOpen('serviceIntro'),
  // @ts-expect-error: a mistyped name
  defineRoutes({ calender: { component: {} } }),
]
