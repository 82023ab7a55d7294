// @vitest-environment node
import type { IncomingMessage } from 'node:http'
import { Readable } from 'node:stream'
import { expect, it } from 'vitest'
import { answerCall } from './answer.ts'
import { defineData } from './area.ts'
import type { Route } from './endpoint.ts'
import { addAreas } from './hosts/addAreas.ts'
import { keysFrom } from './keys.ts'
import { createState, resetState } from './state.ts'

/**
 * The list is created on first use, and later calls get the same array, so what is pushed stays.
 */
const ballotsIn = defineData((): number[] => [])

const vote: Route = {
  method: 'POST',
  path: '/Voting/{id}',
  body: 'number',
  answer({ world, number }) {
    ballotsIn(world).push(number('body'))
    return ballotsIn(world)
  },
}

/**
 * Without `versionless` the calls below would be refused for lack of the header x-app-version.
 */
const builtIn = { votes: { base: '', versionless: true, routes: [] } }
const { votes } = addAreas(builtIn, [{ title: '投票', routes: { votes: [vote] } }])
const state = createState(keysFrom({}))

function post(body: string) {
  // A stream with a method and headers stands in for the incoming message, so no server is needed.
  const call = Object.assign(Readable.from([body]), { method: 'POST', headers: { 'content-type': 'application/json' } })
  return answerCall(state, votes, '/Voting/7', call as unknown as IncomingMessage)
}

it("an area's route keeps its data until a reset", async () => {
  await post('7')
  // The 0 shows that a falsy number is still a valid body.
  expect(await post('0')).toMatchObject({ Data: [7, 0] })
  resetState(state)
  expect(await post('9')).toMatchObject({ Data: [9] })
})

// Nothing, a number in quotes and an object with a field `body` are each refused.
it.each(['', '"7"', '{"body":7}'])('a body that must be a bare number is not %j', async (body) => {
  await expect(post(body)).rejects.toMatchObject({ code: 400000 })
})

it('routes for an unknown host are an error', () => {
  expect(() => addAreas(builtIn, [{ title: '投票', routes: { vote: [vote] } }])).toThrow('unknown host vote')
})
