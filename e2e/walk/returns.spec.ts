/*
 * Opens sample pages, leaves the app and comes back, to learn which pages ask their hosts for
 * nothing again and which are disturbed by the return. The samples are cut into shares, one test
 * each, and a share runs through a single `Walker` that reuses the loaded app. Findings gather in
 * two lists that are compared with empty ones after the last page, so one bad page doesn't hide
 * the others.
 */
import { expect } from '@playwright/test'
import { samplesToWalk, shareSize } from './samples.ts'
import { test } from '../test.ts'
import { Walker } from './walker.ts'

/** Pages that read none of their data again when the app returns, and why. */
const accepted: Record<string, string> = {
  adDetail: 'an article, whose text stays',
  appointedStoreServiceStop: 'a text that stays',
  chargingSettingSchedule: 'a form',
  constructionArea: 'reads again what another page has handed over',
  emptyPage: 'the sample leads on',
  giftInfo: 'a form',
  guestMemberLogin: 'reading sends a code',
  intercomOpen: 'opens another app',
  memberSignUp: 'reading sends a code',
  memberUpgradeForgetPasswordStepSecond: 'reading sends a code',
  memberUpgradeValidPhone: 'reading sends a code',
  messageBox: 'reads once the reader is back at the top',
  officialStoreList: 'the kinds of shops, which stay',
  orderRecord: 'a menu',
  serialOpenTablet: 'a form',
  serviceBooking: 'a form',
  serviceCheckout: 'a form',
  serviceOption: 'a form',
  serviceRating: 'a form',
  voting: 'a form, compared with the host when it is sent',
  'walletIndex as visitor': 'a visitor has no points',
}

/** These pages say "safe" only after a new answer, so what they have shown goes away until then. */
const alarmPages = ['guard', 'cloudMachineAlarmList', 'BAalertList']

/** This link opens the community's own page half a second later, with a spinner. */
const leadsOn = '/chargingStation?comId='

for (let start = 0; start < samplesToWalk.length; start += shareSize) {
  const share = samplesToWalk.slice(start, start + shareSize)
  test(`pages ${start + 1} to ${start + share.length} read again when the app returns`, async ({
    page,
    uncaughtErrors,
  }) => {
    test.setTimeout(30_000 + share.length * 10_000)
    const walker = new Walker(page, uncaughtErrors, {})
    const outdated: string[] = []
    const disturbed: string[] = []
    for (const sample of share) {
      const { address, leavesPage } = sample
      // Has to come first, as `returnToApp` works on the page opened last. The problems it returns
      // are dropped here; walk.spec.ts reports them.
      await walker.visit(sample)
      const { name, outdated: endpoints, disturbances } = await walker.returnToApp(sample)
      // One endpoint read again is enough to leave `endpoints` empty. A key with a person excuses
      // that person alone: `walletIndex` is still reported for a member.
      if (endpoints.length && !(name in accepted || `${name} as ${sample.as}` in accepted))
        outdated.push(`${name}: ${address}, ${endpoints.join()}`)
      if (!alarmPages.includes(name) && !address.startsWith(leadsOn) && !leavesPage)
        disturbed.push(...disturbances.map((text) => `${address}: ${text}`))
    }
    expect.soft(outdated, 'read none of their data again').toEqual([])
    expect.soft(disturbed, 'disturbed the reader, though nothing had changed').toEqual([])
  })
}
