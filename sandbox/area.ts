import type { Host, Request, Route } from './endpoint.ts'
import type { StoredFile } from './files.ts'
import type { State } from './state.ts'
import type { World } from './world/world.ts'

/** A page of the app with everything that is needed to open it. */
export interface Sample {
  title: string
  /** Path and query of the route. */
  address: string
  /** Id of a sample person, or "visitor". */
  as: string
  /** For pages that don't open in the main view. */
  view?: 'loginScreen' | 'serviceScreen'
  /** Name of a function in one of the app's `*.samples.ts` files, which sets the state that the page expects. */
  prepare?: string
  /** The page shows spinners or skeletons as examples, so they may stay. */
  showsLoadingStates?: boolean
  /** The page shows an error or a missing picture on purpose, or one of its requests is meant to be refused. */
  showsErrors?: boolean
  /** The page goes back by itself, since it refuses to show, or leads on to another. */
  leavesPage?: boolean
}

/** A text field, or a select if it has options. */
export interface Input {
  label: string
  /** Used when the caller gives none. */
  initial?: string
  options?: (world: World) => { value: string; label: string }[]
}

/** Something that happens outside the app, such as a parcel that arrives. */
export interface Action {
  title: string
  inputs?: Record<string, Input>
  /** Reads its inputs with `text` and `number`, and returns a sentence about what happened. */
  run: (request: State & Pick<Request, 'text' | 'number'>) => string
}

/** What an area adds to the sandbox: the default export of a file `areas/<area>/<name>.area.ts`. */
export interface Area {
  /** Heading on the page at /sandbox/. */
  title: string
  /** New hosts and web sites by name. One with the name of a built-in host replaces it. */
  hosts?: Record<string, Host>
  /** Routes by the name of their host. */
  routes?: Record<string, Route[]>
  /** Sample pictures and documents by their path on the file host. */
  files?: Record<string, StoredFile>
  /** Adds to the shared sample data (people, communities, ledgers), at the start and on every reset. */
  seed?: (world: World) => void
  /** By a name that no other area uses: POST /sandbox/actions/<name>. */
  actions?: Record<string, Action>
  /** Codes and serial numbers to try, which the page at /sandbox/ lists. */
  codes?: (world: World) => { code: string; about: string }[]
  samples?: Sample[]
}

/**
 * An area's own state: `const parcelsIn = defineData(() => [...])`, then `parcelsIn(world).push(…)`.
 * It is created on first use, once for each world, so a reset starts it afresh.
 */
export function defineData<Data extends object>(create: (world: World) => Data) {
  const byWorld = new WeakMap<World, Data>()
  return (world: World) => {
    const data = byWorld.get(world) ?? create(world)
    byWorld.set(world, data)
    return data
  }
}
