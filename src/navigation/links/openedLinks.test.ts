/*
 * Checks that a tapped widget card becomes a scheme link with its member code escaped.
 */
import { expect, it, vi } from 'vitest'
import { widget } from '@/device/widget'
import { followOpenedLinks } from './openedLinks'
import { openByUrlScheme } from './urlScheme'

vi.mock('./urlScheme', () => ({ openByUrlScheme: vi.fn() }))
vi.mock('@/device/lifeCycle')
vi.mock('@/shell/startup/splash', () => ({ splashGone: Promise.resolve() }))

it('encodes the number of a custom card that is tapped in the widget', async () => {
  vi.spyOn(widget, 'init').mockImplementation((onCardChosen) => {
    onCardChosen({ CardName: '文具店', CardId: 999, MemberCode: 'A%41' })
    return Promise.resolve(true)
  })
  followOpenedLinks()
  // The link follows only after a lazy import and a pause, so the check is repeated for up to ten
  // seconds. "A%41" must become "A%2541" to survive decoding.
  await vi.waitFor(
    () => expect(openByUrlScheme).toHaveBeenCalledWith('redezedavared://mCard?id=999;memberCode=A%2541', 'deep_link'),
    10_000,
  )
})
