/*
 * Tests the user's own rating against mocked host calls and dialogs, with the real app store.
 * `open` starts `useRating` in an effect scope and loads a first score, then each test goes
 * through `choose`, `edit` and `send`. The outcome is read from the refs and from whether `add` or
 * `change` was called. Sign-in state lives in the shared store, so it is set again before each
 * test.
 */
import { effectScope } from 'vue'
import { beforeEach, expect, it, vi } from 'vitest'
import { useAppStore } from '@/backend/store/appStore'
import { useRating } from './useRating'

/**
 * The factories of `vi.mock` run before the imports, so the spies they use have to be hoisted with
 * them.
 */
const shown = vi.hoisted(() => ({ toast: vi.fn(), error: vi.fn(), signIn: vi.fn() }))
vi.mock('@/shell/dialogs/dialogs', () => ({
  $showToast: shown.toast,
  $errorAlert: shown.error,
  $disconnectionShowToast: shown.toast,
}))
vi.mock('@/shell/dialogs/invitations', () => ({ membershipConfirm: shown.signIn }))

const calls = { read: vi.fn(), add: vi.fn(), change: vi.fn() }
const onRated = vi.fn()

/**
 * Opens a rating the way the page does. A score of 0 starts in editing mode, and a higher one is
 * shown as already rated. The scope gives the watcher on `loginStatus` an owner outside a
 * component.
 */
async function open(score: number) {
  calls.read.mockResolvedValue(score)
  const rating = effectScope().run(() => useRating(calls, onRated))
  if (!rating) throw new Error('The scope has ended')
  await rating.load()
  return rating
}

beforeEach(() => {
  // The reset also drops the mocked answers, so the host's acceptance has to be set up again each
  // time.
  vi.resetAllMocks()
  calls.add.mockResolvedValue(true)
  calls.change.mockResolvedValue(true)
  Object.assign(useAppStore(), { loginStatus: true, onLineType: 1 })
})

it('adds the first rating once, however often "send" is tapped, and then changes it', async () => {
  const rating = await open(0)
  rating.choose(4)
  await Promise.all([rating.send(), rating.send()])
  expect(calls.add.mock.calls).toEqual([[4]])
  expect(onRated).toHaveBeenCalledOnce()
  expect(rating.isEditing.value).toBe(false)

  rating.edit()
  rating.choose(5)
  await rating.send()
  expect(calls.change.mock.calls).toEqual([[5]])
  expect(calls.add).toHaveBeenCalledOnce()
})

it('sends nothing without a change of the stars', async () => {
  const rating = await open(4)
  rating.choose(2) // not being edited
  rating.edit()
  rating.choose(4)
  await rating.send()
  expect(rating.stars.value).toBe(4)
  expect(calls.change).not.toHaveBeenCalled()
})

it('keeps the stars when the host refuses, and shows a failed request', async () => {
  const rating = await open(0)
  rating.choose(3)
  calls.add.mockResolvedValueOnce(false)
  await rating.send()
  expect(shown.toast).toHaveBeenCalledWith('更新評分失敗')
  // The refusal left it unknown whether a rating exists, so this `send` reads the score again,
  // gets 0 and calls `add` once more.
  calls.add.mockRejectedValueOnce(new Error('no network'))
  await rating.send()
  expect(shown.error).toHaveBeenCalledOnce()
  // The host still reports 0 while 3 is chosen and unsent, so the choice survives this load. Once
  // the host reports 3 as well, the next load settles it and ends the editing.
  await rating.load()
  expect([rating.stars.value, rating.canSend.value, rating.isEditing.value]).toEqual([3, true, true])
  calls.read.mockResolvedValue(3)
  await rating.load()
  expect([rating.stars.value, rating.canSend.value, rating.isEditing.value]).toEqual([3, false, false])
})

it('asks a visitor to sign in, and then changes a rating that the member already has', async () => {
  useAppStore().loginStatus = false
  const rating = await open(0)
  rating.choose(5)
  await rating.send()
  expect(shown.signIn).toHaveBeenCalledOnce()
  expect(calls.add).not.toHaveBeenCalled()

  useAppStore().loginStatus = true
  calls.read.mockResolvedValue(2)
  // Vue runs the watcher on `loginStatus` in a microtask. Without this wait `isRated` would still
  // be false from the visitor's load, and `send` would call `add` instead of reading the 2 and
  // calling `change`.
  await Promise.resolve()
  await rating.send()
  expect(calls.change.mock.calls).toEqual([[5]])
})
