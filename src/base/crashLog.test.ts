/*
 * Checks what reaches the crash log: credentials are masked at whatever depth of nested JSON the
 * cases use, and the rest is written unchanged.
 */
import { expect, it, vi } from 'vitest'
import { crashLog } from '@/device/vendors/crashLog'
import { logCrashMessage } from './crashLog'

/**
 * One repeated letter, so that even a short remainder of a badly cut value shows up as "xxx".
 */
const secret = 'x'.repeat(400)

it.each([
  ['a long token', { Token: secret, Phone: '0912' }],
  ['a header', { config: { headers: { HarvoAuth: `CommunityUserToken ${secret}`, 'x-password-validation': secret } } }],
  ['a device code, which buys a token', { DeviceCode: secret }],
  ['a password with quotes', { Password: `${secret}"${secret}`, NewPassword: `${secret}\\` }],
  ['a body that is JSON text itself', { body: JSON.stringify({ password: `${secret}"${secret}`, Jwt: secret }) }],
  [
    'JSON in JSON in JSON',
    { a: JSON.stringify({ b: JSON.stringify({ refreshToken: secret, TransactionPin: secret }) }) },
  ],
  ['an error that carries an answer', Object.assign(new Error('no'), { data: { Data: { AccessToken: secret } } })],
])('keeps the credentials of %s out of the log', (_, value) => {
  // Spying again returns the same spy, so the calls of the case before must be cleared.
  const write = vi.spyOn(crashLog, 'write').mockClear()
  logCrashMessage('[register debug]', value)
  expect(write).toHaveBeenCalledOnce()
  expect(write.mock.calls[0]?.[0]).toMatch(/^\[register debug] .*\.\.\./)
  expect(write.mock.calls[0]?.[0]).not.toContain('xxx')
})

it('writes everything else as it is, also what fails to be built', () => {
  const write = vi.spyOn(crashLog, 'write').mockClear()
  const broken = () => {
    throw new Error('gone')
  }
  // The key "tokens" stays readable, because a masked key must end in "token". Functions are
  // called for their value, and one that throws leaves a note in its place.
  logCrashMessage('a', 1, { Phone: '0912', tokens: 2 }, () => 'built', broken)
  expect(write).toHaveBeenCalledWith('a 1 {"Phone":"0912","tokens":2} built [Some value cannot be logged. Error: gone]')
})
