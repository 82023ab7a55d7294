/*
 * Checks that one failing reset handler doesn't keep the others from running.
 */
import { expect, it, vi } from 'vitest'
import { clearMemberState, memberRef, onSignOut } from './state'

it('resets the other stores when one reset throws', () => {
  const reportError = vi.fn()
  vi.stubGlobal('reportError', reportError)
  // Registered before the address, so its error comes first in the run.
  onSignOut(() => {
    throw new Error('broken')
  })
  const address = memberRef('')
  address.value = '文心路 1 號'
  clearMemberState()
  expect(address.value).toBe('')
  expect(reportError).toHaveBeenCalledOnce()
})
