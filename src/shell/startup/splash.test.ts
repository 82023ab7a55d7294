/*
 * Runs `leaveSplash` on fake timers while the picture check stays pending, and expects the native
 * splash screen to be hidden all the same.
 */
import { expect, it, vi } from 'vitest'
import { getResidenceBuilder } from '@/backend/community/builderTheme'
import { hideSplash } from '@/device/splash'
import { leaveSplash } from './splash'

vi.mock('@/backend/community/builderTheme', () => ({
  getResidenceBuilder: vi.fn(() => ({ ConstructionMainId: 12 })),
  checkCooperationImage: () => new Promise(() => {}), // a host that never answers
}))
vi.mock('@/device/splash')

it("opens the app although a builder's picture doesn't come", async () => {
  vi.useFakeTimers()
  const left = leaveSplash()
  // Just reaches the cap on waiting; without a picture, no viewing time follows.
  await vi.advanceTimersByTimeAsync(2000)
  await left
  expect(getResidenceBuilder).toHaveBeenCalled()
  expect(hideSplash).toHaveBeenCalledOnce()
})
