// @vitest-environment node
import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, expect, it, vi } from 'vitest'
import type { Area } from './area.ts'
import { keysFrom } from './keys.ts'
import { createSandbox } from './server.ts'

// Vitest moves this call above the imports, so the server is built from this one made-up area
// instead of the real ones. Being moved is also why the factory loads its helpers with import()
// inside itself.
vi.mock('./loadAreas.ts', async () => {
  const { Refusal } = await import('./endpoint.ts')
  const { pdf } = await import('./files.ts')
  const { addPoints, pointsOf } = await import('./world/memberLedger.ts')
  const schemes = ['Resident', 'ResidentAuthorization', 'DovrinAppCommunityUserAuthorization'] as const
  const area: Area = {
    title: '區權會',
    // The first test counts on exactly 70 after a reset too: seeding again on top of the old
    // points would give 140.
    seed: (world) => addPoints(world, 'zhihao', 70, '出席獎勵'),
    files: { '/會議 紀錄.pdf': pdf('會議紀錄', ['第一案']) },
    hosts: {
      meetings: {
        base: '',
        versionless: true,
        // Drops everything but the message, which lets the test below tell this host's form from
        // any other.
        refusal: ({ message }) => ({ message }),
        routes: [
          { method: 'GET', path: '/Points', bare: true, answer: ({ world }) => pointsOf(world, 'zhihao') },
          {
            method: 'PUT',
            path: '/Seat',
            contentType: 'application/merge-patch+json',
            body: { row: 'number' },
            answer() {
              throw new Refusal(409001, '已有人入座')
            },
          },
          ...schemes.map((scheme) => ({ method: 'GET', path: `/${scheme}`, scheme, answer: () => true }) as const),
        ],
      },
    },
  }
  return { areas: [area] }
})

const sandbox = createSandbox({ keys: keysFrom({}) })
const server = createServer((call, response) => sandbox.answer(call, response, () => response.end()))
// Port 0 lets the system pick a free port. The address has no port to read until the server
// listens, so the tests must wait for it.
await once(server.listen(0, '127.0.0.1'), 'listening')
afterAll(() => server.close())

const call = (path: string, init?: RequestInit) =>
  fetch(`http://127.0.0.1:${(server.address() as AddressInfo).port}${path}`, init)

it("seeds an area's data at the start, and once again on a reset", async () => {
  const points = async () => (await call('/hosts/meetings/Points')).text()
  expect(await points()).toBe('70')
  await call('/sandbox/reset', { method: 'POST' })
  expect(await points()).toBe('70')
})

// The URL reaches the server percent-encoded, so the file is found only if the path is decoded
// before the lookup.
it("serves an area's files, also under Chinese names", async () => {
  const response = await call('/hosts/files/會議 紀錄.pdf')
  expect([response.headers.get('content-type'), await response.text()]).toEqual([
    'application/pdf',
    expect.stringMatching(/^%PDF/),
  ])
})

it("takes a route's own content type, and refuses in its host's own form", async () => {
  // Both calls send the same body, so the content type alone decides. The 415 also shows that the
  // route's answer, which would refuse with 409, wasn't reached.
  const put = (type: string) =>
    call('/hosts/meetings/Seat', { method: 'PUT', headers: { 'content-type': type }, body: '{"row":1}' })
  expect((await put('application/json')).status).toBe(415)
  const refused = await put('application/merge-patch+json')
  expect([refused.status, await refused.json()]).toEqual([409, { message: '已有人入座' }])
})

it('tells apart the auth schemes that carry the same device token', async () => {
  const body = '{"person":"visitor"}'
  const session = await call('/sandbox/session', {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body,
  })
  const { localStorage } = (await session.json()) as { localStorage: { control: string } }
  // The stored value is JSON text inside the JSON answer, hence the second parse.
  const token = (JSON.parse(localStorage.control) as { AuthorizationToken: string }).AuthorizationToken
  const headersByScheme = Object.entries<Record<string, string>>({
    Resident: { HarvoAuth: `Resident ${token}` },
    ResidentAuthorization: { Authorization: `Resident ${token}` },
    DovrinAppCommunityUserAuthorization: {
      AuthenticationScheme: 'DovrinAppCommunityUserAuthorization',
      Authorization: `Bearer ${token}`,
    },
  })
  // Tries all nine pairs: three match and give 200, and six must give 401 although the token is
  // the same.
  for (const [wanted] of headersByScheme)
    for (const [given, headers] of headersByScheme) {
      const { status } = await call(`/hosts/meetings/${wanted}`, { headers })
      expect(status, `${given} for ${wanted}`).toBe(given === wanted ? 200 : 401)
    }
})
