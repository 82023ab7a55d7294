import { beforeEach, expect, it, vi } from 'vitest'
import { useAppStore } from '@/backend/store/appStore'
import { exitApp, moveToBackground } from '@/device/lifeCycle'
import { onBackPage } from './backKey'
import { loginScreenBack, serviceScreenBack } from './screens'

const back = vi.fn()
const history = ['/']
vi.mock('./screens')
vi.mock('@/device/lifeCycle')
vi.mock('./views', () => ({
  routerOf: () => ({ history, back }),
  frontRouter: () => ({ view: { el: document.body } }),
}))

beforeEach(() => vi.clearAllMocks())

it('gives the key to the first that is in front, down to the app itself', () => {
  const store = useAppStore()
  history.push('/guideline/List')
  store.setServicePage(true)
  store.toggleLoginPage(true)
  store.setSystemMaintenance({ open: true, info: null })
  store.setBackButtonPrevent(true)

  const press = () => {
    vi.clearAllMocks()
    onBackPage()
    const steps = { exitApp, loginScreenBack, serviceScreenBack, back, moveToBackground }
    return Object.entries(steps).flatMap(([name, step]) => (vi.mocked(step).mock.calls.length ? [name] : []))
  }
  expect(press()).toEqual([])
  store.setBackButtonPrevent(false)
  expect(press()).toEqual(['exitApp'])
  store.setSystemMaintenance({ open: false, info: null })
  expect(press()).toEqual(['loginScreenBack'])
  store.toggleLoginPage(false)
  expect(press()).toEqual(['serviceScreenBack'])
  store.setServicePage(false)
  expect(press()).toEqual(['back'])
  history.pop()
  expect(press()).toEqual(['moveToBackground'])
})
