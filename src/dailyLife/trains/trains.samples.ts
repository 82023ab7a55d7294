/*
 * Runs a search from today's midnight and hands the trains over for the results page; a message
 * instead of trains hands over nothing.
 */
import { startOfDay } from '@/base/dates'
import { handOverResult, searchTrains } from './searchTrains'
import type { Selection } from './timetable'

/** Today's trains from Banqiao to Taichung, from midnight on. */
export async function findTrainsToTaichung() {
  const time = new Date(startOfDay(Date.now()))
  const selectedData: Selection = { departure: '1020', arrival: '3300', time, type: 'all' }
  // Midnight also serves as the current time, so delays are requested.
  const validResultList = await searchTrains(selectedData, time)
  if (typeof validResultList !== 'string') handOverResult({ validResultList, selectedData, title: '板橋站 → 臺中站' })
  return undefined
}
