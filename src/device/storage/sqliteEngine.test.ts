/*
 * Runs the real engine on small database files. The tests share one file that holds a single card.
 */
import { expect, it } from 'vitest'
import { loadEngine, type SqlValue } from './sqliteEngine'

const run = await loadEngine()
const statement = (sql: string, ...params: SqlValue[]) => ({ statement: sql, params })
const create = statement('create table if not exists cards (code)')
/**
 * Latin-1 decoding gives one character for each byte, so plain ASCII text can be found within
 * binary data.
 */
const holds = (file: Uint8Array, text: string) => new TextDecoder('latin1').decode(file).includes(text)

const { file } = run([create, statement('insert into cards values (?)', 'AB-1234')])

it('leaves nothing of a deleted row in the file', () => {
  expect(holds(file, 'AB-1234')).toBe(true)
  expect(holds(run([statement('delete from cards')], file).file, 'AB-1234')).toBe(false)
})

it.each([
  ['is no database', new Uint8Array(5000).fill(7)],
  ['was cut off', file.slice(0, file.length / 2)],
  ['is damaged in the middle', file.slice().fill(7, 5000)],
])('starts anew when the file %s', (_, damaged) => {
  // `create` leaves an existing table alone, so no rows afterwards means that the old card is
  // gone.
  const renewed = run([create], damaged).file
  expect(run([statement('select * from cards')], renewed).rows).toEqual([])
})
