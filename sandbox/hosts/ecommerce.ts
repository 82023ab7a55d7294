/*
 * Lets guests of the storefront confirm a phone number, and answers questions about regions. A
 * guest gets a Jwt from the send route and returns it with the code to checkGuestCode, under the
 * same purpose text. The region lookups only read the world's places and communities.
 */
import { successAnswer } from '../codes.ts'
import { type Host, type Request } from '../endpoint.ts'
import { areaRegions, cityRegions } from '../world/places.ts'

function checkGuestCode({ codes, text }: Request) {
  const result = codes.check(text('Jwt'), '快速登入', text('Code'))
  if (result.outcome !== 'right') return successAnswer(result)
  // Both passes use the number from the check and not the one in the request. The first is filed
  // under the number itself together with the typed code; the second goes back to the guest as
  // VerificationCode.
  codes.pass(result.phone, result.phone, text('Code'))
  return { ...successAnswer(result), VerificationCode: codes.pass('訪客訂購', result.phone) }
}

/** The region of the community that is nearest. */
function findRegion({ world, number }: Request) {
  // Measures in plain degrees, so 0.03 and 0.04 apart make 0.05. That serves for ranking
  // communities, not as a length.
  const distance = ({ latitude, longitude }: { latitude: number; longitude: number }) =>
    Math.hypot(latitude - number('lat'), longitude - number('lng'))
  // Sorting a copy keeps the order of world.communities. Without communities `nearest` is
  // undefined, and so is AreaId.
  const [nearest] = [...world.communities].sort((a, b) => distance(a) - distance(b))
  return { AreaId: nearest?.areaRegionId }
}

/** The back end of the storefront. */
export const ecommerce: Host = {
  base: '/api',
  routes: [
    {
      method: 'POST',
      path: '/Verification/SendSMSAuthenticateForGuest',
      body: { Phone: 'text' },
      answer: ({ codes, text }) => ({ Jwt: codes.send(text('Phone'), '快速登入') }),
    },
    {
      method: 'POST',
      path: '/Verification/SMSAuthenticateForGuest',
      body: { Code: 'text', Jwt: 'text', Phone: 'text', Source: 'text' },
      answer: checkGuestCode,
    },
    { method: 'GET', path: '/Regions/GetCityList', answer: () => cityRegions },
    {
      method: 'GET',
      path: '/Regions/GetAreaList',
      query: { region_id: 'number' },
      answer: ({ number }) => areaRegions.filter(({ city }) => city === number('region_id')),
    },
    {
      method: 'GET',
      path: '/Regions/GetCityByCoordinate',
      scheme: 'DeviceToken',
      query: { lat: 'number', lng: 'number' },
      answer: findRegion,
    },
  ],
}
