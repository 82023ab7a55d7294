/*
 * Tests how the smart locker store judges a contract by its end time, ignores outdated answers and
 * takes in the lists of opened and failed compartments. One store instance serves all the tests,
 * and those about contracts set up their own fake answers.
 */
import { expect, it } from 'vitest'
import { fakeBackEnd, refused, success } from '@/backend/fakeBackEnd'
import { useSmartLockerStore } from './smartLocker'

const store = useSmartLockerStore()
/**
 * `lastsFor` is in milliseconds from the moment of the answer; a negative one puts the end in the
 * past.
 */
const contract = (lastsFor: number) =>
  success({ CurrentContract: { EndTime: new Date(Date.now() + lastsFor).toISOString() } })

it.each([
  ['one that still runs', () => contract(60_000), true],
  ['one that has run out', () => contract(-1000), false],
  ['none', () => success({ CurrentContract: null }), false],
])('a community may use its lockers by its contract: %s', async (_, answer, expected) => {
  fakeBackEnd({ '/ContractInfo': answer })
  await store.fetchSmartLockerContractInfo('18030501')
  expect(store.smartLockerContractIsValid).toBe(expected)
})

it('does not report a failed request as an expired contract', async () => {
  fakeBackEnd({ '/ContractInfo': () => refused(500000, 200) })
  await expect(store.fetchSmartLockerContractInfo('18030501')).rejects.toThrow()
})

it('a late answer about another community changes nothing', async () => {
  fakeBackEnd({ '/1/ContractInfo': () => contract(60_000), '/2/ContractInfo': () => success(null) })
  // '1' is asked last, so its answer counts. If the null answer for '2' were used after it, the
  // flag would be false.
  await Promise.all([store.fetchSmartLockerContractInfo('2'), store.fetchSmartLockerContractInfo('1')])
  expect(store.smartLockerContractIsValid).toBe(true)
})

it('reads a list that is null or absent as empty', () => {
  const opened = [{ Name: 'A01', PostalCount: 1, PostalNumberList: [7] }]
  store.setPostalListFromLocker({ Success: opened, Fail: null })
  expect(store.smartLockerPostalListData).toEqual({ successList: opened, failList: [] })
  store.setPostalListFromLocker({ Success: null })
  expect(store.smartLockerPostalListData).toEqual({ successList: [], failList: [] })
})
