/*
 * Checks that the heading "今日" moves on to the new day when a message arrives after midnight.
 */
import { mount } from '@vue/test-utils'
import { afterEach, expect, it, vi } from 'vitest'
import { toRows, type ChatBubble } from './bubbles'
import MessageHour from './MessageHour.vue'

afterEach(() => void vi.useRealTimers())

const bubble = (key: string, day: string): ChatBubble => ({ key, day, type: 'received', text: key, sentAt: NaN })

it('calls a day today only until midnight', async () => {
  // Months count from zero, so this is 14 January, one minute before midnight.
  vi.useFakeTimers({ now: new Date(2026, 0, 14, 23, 59) })
  const evening = bubble('a', '2026-01-14')
  const hour = mount(MessageHour, { props: { rows: toRows([evening], 0) } })
  const days = () => hour.findAll('.day').map((day) => day.text())
  expect(days()).toEqual(['今日'])

  vi.setSystemTime(new Date(2026, 0, 15, 0, 1))
  // The same bubble is passed again; its heading must change nonetheless.
  await hour.setProps({ rows: toRows([evening, bubble('b', '2026-01-15')], 0) })
  expect(days()).toEqual(['2026-01-14', '今日'])
})
