import { areas } from '../../sandbox/loadAreas.ts'

export const allSamples = areas.flatMap(({ samples = [] }) => samples)

/** WALK=/member/ walks only the addresses that contain this text. Sorted, since another person needs a restart. */
export const samplesToWalk = allSamples
  .filter(({ address }) => address.includes(process.env.WALK ?? ''))
  .sort((a, b) => a.as.localeCompare(b.as))

if (!samplesToWalk.length) throw new Error(`No sample address contains ${process.env.WALK}`)

/** Each share is a test of its own, so that the workers run them in parallel. */
export const shareSize = 30
