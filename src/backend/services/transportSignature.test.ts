/*
 * Sends a timetable request at a fixed time and compares its URL and headers with a signature
 * computed independently.
 */
import { expect, it, vi } from 'vitest'
import { EnvConfig } from '@/base/env'
import { railDailyTimetableOD } from '../endpoints/railway'
import { fakeBackEnd } from '../fakeBackEnd'

it('signs each request over its own date, and sends nothing else that identifies the app', async () => {
  // 11:04:05 at +08:00 is 03:04:05 GMT, the form that gets signed.
  vi.setSystemTime(new Date('2024-01-02T11:04:05+08:00'))
  const { sent } = fakeBackEnd({ '2024-01-02': () => ({ body: [] }) })
  await railDailyTimetableOD('1020', '3300', '2024-01-02')
  vi.useRealTimers()

  expect(sent[0]?.url).toBe(
    '/transport/MOTC/v2/Rail/TRA/DailyTimetable/OD/1020/to/3300/2024-01-02?$orderby=OriginStopTime/DepartureTime',
  )
  // From Node: createHmac('sha1', key).update('x-date: Tue, 02 Jan 2024 03:04:05 GMT').digest('base64')
  const signature = 'XzOS89T4uEH5S3cr16Lf1jowLfM='
  // The signature above holds for this key alone, so a changed key shows up here first.
  expect(EnvConfig.transportAppKey).toBe('Sandbox_Transport_Key_00001')
  // An additional header would fail this comparison too.
  expect(sent[0]?.headers).toEqual({
    'x-date': 'Tue, 02 Jan 2024 03:04:05 GMT',
    authorization: `hmac username="${EnvConfig.transportAppId}", algorithm="hmac-sha1", headers="x-date", signature="${signature}"`,
  })
})
