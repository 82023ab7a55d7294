/*
 * Walks through a password change, a phone change and a PIN reset while recording what the app
 * puts out, then searches that record for the secrets used on the way. recordOutput gathers the
 * output and recordTokens the tokens from the responses; both fill arrays that go on growing after
 * the functions return. They start after the app has loaded and before the first secret is typed.
 */
import { expect, type Page } from '@playwright/test'
import welcome from '../../sandbox/welcome.json' with { type: 'json' }
import { inApp, refuseOnce, startAs } from '../app.ts'
import { enterPhone, fill, pause, press, sentCodes, test } from '../member/steps.ts'
import { answer, enterPin, isOn, passPhoneCheck, row, sees, setNewPin } from './steps.ts'

/** Records all that the app writes to analytics, the crash log, storage, the console and URLs from now on. */
async function recordOutput(page: Page) {
  const output: string[] = []
  page.on('console', (message) => output.push(message.text()))
  page.on('request', (request) => output.push(request.url()))
  page.on('framenavigated', (frame) => output.push(frame.url()))
  // The spies run inside the page, and this function carries their records out to the array of the
  // test.
  await page.exposeFunction('record', (text: string) => output.push(text))
  await inApp(page, async () => {
    const { record } = window as unknown as { record: (text: string) => void }
    function spyOn(target: object, names = Object.keys(target)) {
      const methods = target as Record<string, (...values: unknown[]) => unknown>
      for (const name of names) {
        const original = methods[name]
        // A plain function keeps the caller's "this", which setItem needs to work. The original
        // still runs and its result is returned, so the app behaves as before. The spies last only
        // as long as the document, so the test must not reload it.
        methods[name] = function (...values) {
          record(JSON.stringify(values))
          return original?.apply(this, values)
        }
      }
    }
    spyOn((await import('@/device/vendors/analytics')).analytics)
    spyOn((await import('@/device/vendors/crashLog')).crashLog)
    // Patching the prototype covers both localStorage and sessionStorage.
    spyOn(Storage.prototype, ['setItem'])
  })
  return output
}

/** Collects the tokens that the main back end hands out. */
function recordTokens(page: Page) {
  const tokens: string[] = []
  page.on('response', async (response) => {
    // Other responses are skipped before their body is read, since they need not be JSON.
    if (!/\/Account\/(TransactionPin|EnterPassword|VerifyAccount)/.test(response.url())) return
    const { Data } = (await response.json()) as { Data?: { Token?: string; ChangePhoneToken?: string } | null }
    const token = Data?.Token ?? Data?.ChangePhoneToken
    if (token) tokens.push(token)
  })
  return tokens
}

test('no PIN, password, code or token is logged, reported, stored or put in a URL', async ({ page }) => {
  test.slow()
  const [wrongPin, newPin, newPassword] = ['918273', '739105', 'Windy2468']
  await startAs(page, 'yijun', '/#/setting/accountManage')
  await row(page, '變更密碼').click()
  const output = await recordOutput(page)
  const tokens = recordTokens(page)

  await fill(page, '舊密碼', welcome.password)
  await fill(page, '新密碼', newPassword)
  await fill(page, '確認密碼', newPassword)
  // The first attempt is refused so that the app's error reporting runs while the passwords are in
  // the form.
  await refuseOnce(page, '/Account/ChangePassword')
  await press(page, '下一步')
  await answer(page, '確定')
  await answer(page, '取消')
  await pause(page)
  await press(page, '下一步')
  await answer(page, '確定')

  await row(page, '0912***678').click()
  await isOn(page, '確定密碼')
  await fill(page, '密碼', newPassword)
  await press(page, '下一步')
  await enterPhone(page, '0987654321')
  // Waits for the one code, so that joining the list further down gives exactly that code.
  await expect.poll(() => sentCodes(page)).toHaveLength(1)
  await fill(page, '驗證碼', (await sentCodes(page)).join(''))
  await pause(page)
  await press(page, '驗證手機號碼')
  await expect(row(page, '0987***321')).toBeVisible()

  await row(page, '交易 PIN 碼').click()
  await row(page, '設定／變更交易 PIN 碼').click()
  await enterPin(page, '請輸入交易 PIN 碼', wrongPin)
  await sees(page, 'PIN 碼錯誤')
  await press(page, '忘記 PIN 碼？')
  await passPhoneCheck(page, '0987654321')
  await setNewPin(page, newPin)

  // Proves that analytics, the crash log and storage were recorded.
  for (const text of ['變更帳號', '[request failed]', 'Membership']) expect(output.join('\n')).toContain(text)
  // Without this count, a token that was never collected would go unnoticed and the search below
  // would pass too easily.
  expect(tokens).toHaveLength(3)
  const secrets = [wrongPin, newPin, welcome.password, newPassword, ...tokens, ...(await sentCodes(page))]
  // Comparing the offending texts with an empty list makes a failure show what leaked, not just
  // that something did.
  expect(output.filter((text) => secrets.some((secret) => text.includes(secret)))).toEqual([])
})
