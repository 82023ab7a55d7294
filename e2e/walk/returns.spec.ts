import { expect } from '@playwright/test'
import { samplesToWalk, shareSize } from './samples.ts'
import { test } from '../test.ts'
import { Walker } from './walker.ts'

/** Pages that don't read their own data again when the app returns, and why. */
const accepted: Record<string, string> = {}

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
      const { address } = sample
      await walker.visit(sample)
      const { name, isRead, isReadAgain, disturbances } = await walker.returnToApp(sample)
      if (isRead && !isReadAgain && !(name in accepted)) outdated.push(`${name}: ${address}`)
      disturbed.push(...disturbances.map((disturbance) => `${address}: ${disturbance}`))
    }
    expect.soft(outdated, 'read none of their data again').toEqual([])
    expect.soft(disturbed, 'disturbed the reader, though nothing had changed').toEqual([])
  })
}
