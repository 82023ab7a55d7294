import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'
import type { PhoneEvent } from './calendar'

const utcTime = (time: number) => new Date(time).toISOString().replace(/[-:]|\.\d+/g, '')

const escape = (text: string) => text.replace(/[\\;,]/g, '\\$&').replace(/\r\n|[\r\n]/g, '\\n')

/** A line may have 75 bytes; the rest follows on lines that start with a space. */
function fold(line: string) {
  let folded = ''
  let bytes = 0
  for (const character of line) {
    const size = utf8ToBytes(character).length
    if (bytes + size > 75) {
      folded += '\r\n '
      bytes = 1
    }
    folded += character
    bytes += size
  }
  return folded
}

/** An iCalendar file (RFC 5545) with one event. The same event keeps its UID, so importing it twice adds it once. */
export function toICalendar({ title, location, notes, start, end }: PhoneEvent, now: number) {
  const id = bytesToHex(sha256(utf8ToBytes(JSON.stringify([title, location, start, end])))).slice(0, 32)
  const lines = [
    'BEGIN:VCALENDAR',
    'VERSION:2.0',
    'PRODID:-//Dovrin//App//ZH',
    'BEGIN:VEVENT',
    `UID:${id}@dovrin`,
    `DTSTAMP:${utcTime(now)}`,
    `DTSTART:${utcTime(start)}`,
    `DTEND:${utcTime(end)}`,
    `SUMMARY:${escape(title)}`,
    `LOCATION:${escape(location)}`,
    `DESCRIPTION:${escape(notes)}`,
    'END:VEVENT',
    'END:VCALENDAR',
  ]
  return lines.map((line) => `${fold(line)}\r\n`).join('')
}
