/*
 * Turns the actions that areas declare into POST routes, and describes the areas as data for a
 * page. The route and the description use the same rule for an input's initial value, so the page
 * shows what an omitted field would get.
 */
import type { Action, Input } from './area.ts'
import { Refusal, type Route } from './endpoint.ts'
import { areas } from './loadAreas.ts'
import type { State } from './state.ts'
import type { World } from './world/world.ts'

/**
 * A given initial value wins, even an empty one; then comes the first option in the current world,
 * then an empty text.
 */
const initialOf = ({ initial, options }: Input, world: World) => initial ?? options?.(world)[0]?.value ?? ''

const actionRoute = (state: State, name: string, { inputs = {}, run }: Action): Route => ({
  method: 'POST',
  path: `/actions/${name}`,
  bare: true,
  body: Object.fromEntries(Object.keys(inputs).map((input) => [input, 'text?'])),
  answer(request) {
    function text(field: string) {
      const input = inputs[field]
      const value = request.text(field) || (input ? initialOf(input, request.world) : '')
      // An input without options takes any text, since the chain gives undefined. With options,
      // the value must be one of them, and so must an initial value.
      if (input?.options?.(request.world).every((option) => option.value !== value))
        throw new Refusal(400000, `${input.label}沒有「${value}」這個選項`)
      return value
    }
    // Built from `state`, not from `request`, whose getters for device and member would throw when
    // spread. Numbers go through `text`, so they get the same defaults and checks.
    return { message: run({ ...state, text, number: (field) => Number(text(field)) }) }
  },
})

const describeAreas = (world: World) =>
  areas.map(({ title, actions = {}, codes, samples = [] }) => ({
    title,
    samples,
    codes: codes?.(world) ?? [],
    actions: Object.entries(actions).map(([name, { title, inputs = {} }]) => ({
      name,
      title,
      inputs: Object.entries(inputs).map(([name, input]) => ({
        name,
        label: input.label,
        initial: initialOf(input, world),
        options: input.options?.(world),
      })),
    })),
  }))

/** What the page at /sandbox/ shows of the areas, and their actions. */
export const areaRoutes = (state: State): Route[] => [
  { method: 'GET', path: '/areas', bare: true, answer: ({ world }) => describeAreas(world) },
  ...areas.flatMap(({ actions = {} }) => Object.entries(actions)).map((entry) => actionRoute(state, ...entry)),
]
