/*
 * Checks how campaign data becomes a wish's status, percentage and days left, and which form links
 * get prefilled. The wish cases lay one change over an open campaign and compare only the listed
 * properties, at a fixed time.
 */
import { expect, it } from 'vitest'
import { EnvConfig } from '@/base/env'
import { prefillWishForm, reactionList } from './wishes'

/**
 * Months count from zero, so this is 10 June 2026 at 20:00 local time.
 */
const now = new Date(2026, 5, 10, 20).getTime()
const open = { LaunchStartAt: '2026-06-01', ReactStartAt: '2026-06-02', ReactDueAt: '2026-06-11 01:00:00' }
const card = (campaign: object) => ({
  Description: [JSON.stringify({ ...open, ReactionNumber: 29, TargetNumber: 100, ...campaign })],
})

// Days left are calendar days: the default deadline at 01:00 is five hours away but counts as 1,
// while 23:00 the same evening counts as 0. Reaching the target hides the deadline, so 150 of 100
// leaves `daysLeft` undefined.
it.each([
  ['due tomorrow', {}, { status: 'now', percent: 29, daysLeft: 1, isLively: true }],
  ['due today', { ReactDueAt: '2026-06-10 23:00:00' }, { status: 'now', daysLeft: 0 }],
  ['not open yet', { ReactStartAt: '2026-06-11' }, { status: 'future', count: 0, daysLeft: undefined }],
  ['over its target', { ReactionNumber: 150 }, { status: 'now', percent: 150, daysLeft: undefined }],
  ['closed short of its target', { ReactDueAt: '2026-06-09' }, { status: 'past', isLively: false }],
  ['without a target', { TargetNumber: 0 }, { percent: 0 }],
])('a wish that is %s', (_, campaign, expected) => {
  expect(reactionList({ SubComponents: [card(campaign)] }, now)).toMatchObject([expected])
})

it('skips cards whose campaign is unreadable', () => {
  expect(reactionList({ SubComponents: [{ Description: ['{'] }, {}, null, card({})] }, now)).toHaveLength(1)
})

/**
 * The form address with another scheme, which must still match because schemes are ignored in the
 * comparison.
 */
const feature = EnvConfig.GathrinFormUrl.replace(/^http/, 'inner')
/**
 * Our form's address appears only in the query here, so the link must stay unchanged even though
 * it has a known key.
 */
const foreign = `https://example.com/?back=${EnvConfig.GathrinFormUrl}&entry.867813875=`

it.each([
  [`${feature}?usp=1&entry.867813875=x&entry.585482586=x`, `${feature}?usp=1&entry.867813875=A%26B&entry.585482586=`],
  [`${feature}?entry.586871512=kept`, `${feature}?entry.586871512=kept`],
  [`${EnvConfig.SGathrinFormUrl}?entry.1120412293`, `${EnvConfig.SGathrinFormUrl}?entry.1120412293=A%26B`],
  [foreign, foreign],
])('prefills only the known fields of our own forms: %s', (path, expected) => {
  expect(prefillWishForm(path, { name: 'A&B', phone: '' })).toBe(expected)
})
