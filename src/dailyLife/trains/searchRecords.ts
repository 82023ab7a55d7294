/*
 * Keeps recent searches in local storage; adding and deleting both rewrite the list read from
 * there.
 */
import { recordsOf } from '@/base/data'
import { parseRecord, storePlain } from '@/base/storage'
import { isSameTrip, type Selection, type Trip } from './timetable'

// The last three searches on this phone, the newest first.

const key = 'trainSearchRecord'

export const readRecords = () =>
  recordsOf(parseRecord<Trip[]>(localStorage.getItem(key))).filter(({ departure, arrival }) => departure && arrival)

const recordsWithout = (trip: Trip) => readRecords().filter((record) => !isSameTrip(record, trip))

/**
 * Removing the same trip first moves a repeated search to the front instead of listing it twice.
 */
export const addRecord = (selection: Selection) =>
  storePlain(key, [selection, ...recordsWithout(selection)].slice(0, 3))

export const deleteRecord = (trip: Trip) => storePlain(key, recordsWithout(trip))
