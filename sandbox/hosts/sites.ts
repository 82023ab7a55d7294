/*
 * Defines the web pages that the app opens and the calls by which they learn who the member is.
 * The storefront signs in by password or by a one-time code that stands for a device, whereas
 * partner sites redeem a code that stands for the member. `partnerCode` issues the partner codes
 * and the sites' own Member route redeems them, both under the site's name.
 */
import { Refusal, type Host, type Request, type Route } from '../endpoint.ts'
import { memberTokens } from '../session.ts'
import { site } from '../site.ts'
import { bind } from '../world/devices.ts'
import { services } from '../world/services.ts'
import { findDevice, findPerson } from '../world/world.ts'
import { authenticate } from './accounts/signIn.ts'

const builtInSite = (name: string, title: string, routes?: Route[]) =>
  site(`${import.meta.dirname}/../sites/${name}.html`, title, routes)

/**
 * Both kinds of code end here, so a code that leads to no person is refused with 401000.
 */
function nameOf({ world }: Request, member?: string) {
  const person = findPerson(world, member)
  if (!person) throw new Refusal(401000, '登入碼已失效')
  return { Name: person.name, MemberId: person.id }
}

/**
 * The device is looked up before the password is checked, and it is bound only after
 * `authenticate` has returned. That function must throw for wrong credentials, because its result
 * is used unchecked.
 */
function signIn(request: Request) {
  const device = findDevice(request.world, request.text('DeviceCode'))
  if (!device) throw new Refusal(400000, 'There is no such device')
  const person = authenticate(request, request.text('Phone'), request.text('Password'))
  bind(device, person)
  return { Name: person.name, MemberId: person.id, ...memberTokens(request, device, person) }
}

/**
 * Numeric prices are formatted as a starting price, so 1200 becomes "$1,200 起"; prices that are
 * already text pass unchanged.
 */
const shownServices = () =>
  services
    .filter(({ isClosed, isHiddenInApp }) => !isClosed && !isHiddenInApp)
    .map(({ id, category, title, summary, price }) => ({
      Id: id,
      Category: category,
      Title: title,
      Summary: summary,
      Price: typeof price === 'number' ? `$${price.toLocaleString('en')} 起` : price,
    }))

const storefront = builtInSite('storefront', '到府服務', [
  { method: 'POST', path: '/Services', answer: shownServices },
  { method: 'POST', path: '/SignIn', body: { Phone: 'text', Password: 'text', DeviceCode: 'text' }, answer: signIn },
  {
    method: 'POST',
    path: '/Visit',
    body: { OneTimeCode: 'text' },
    // The code yields a device, and the member is whoever that device is bound to when the code is
    // redeemed.
    answer: (request) =>
      nameOf(
        request,
        findDevice(request.world, request.codes.redeem('storefront', request.text('OneTimeCode')))?.member,
      ),
  },
])

/**
 * The first matching pattern decides. /member/order/ and /member/orderList/ both lead to the
 * orders page.
 */
const storefrontPages: [RegExp, Host][] = [
  [/^\/member\/(creditCardBinding|addCreditCard)/, builtInSite('card-binding', '信用卡綁定')],
  [/^\/member\/order(List)?\//, builtInSite('storefront-orders', '生活服務訂單')],
  [/^\/payment\//, builtInSite('storefront-cashier', '信用卡付款')],
]

/**
 * Picks the page by address and falls back to the storefront's own. `storefront` here is the
 * constant above, whose `take` is the original one, so the override in `sites` doesn't call
 * itself. Just the `take` of the other pages is used; the routes remain the storefront's.
 */
const storefrontPage: Host['take'] = (state, address, ...call) => {
  const pages = storefrontPages.find(([path]) => path.test(address))?.[1] ?? storefront
  return pages.take?.(state, address, ...call) ?? false
}

/** Learns who the member is by a code that the app hands over. */
const partner = (name: string, title: string) =>
  builtInSite(name, title, [
    {
      method: 'POST',
      path: '/Member',
      body: { Code: 'text' },
      answer: (request) => nameOf(request, request.codes.redeem(name, request.text('Code'))),
    },
  ])

const partners: Record<string, Host> = {
  taxi: partner('taxi', '計程車'),
  'flower-shop': partner('flower-shop', '巷口花店'),
}

function partnerCode({ codes, member, text, header }: Request) {
  const name = text('OAuthClient.ClientId')
  // The client id doubles as the host's name and as the purpose of the code, so it must be an own
  // key of `partners`.
  if (!Object.hasOwn(partners, name)) throw new Refusal(400000, 'There is no such client')
  return { RedirectUri: `http://${header('host')}/hosts/${name}/`, Code: codes.pass(name, member.id) }
}

/** The main back end's part in it. */
export const partnerRoute: Route = {
  method: 'GET',
  path: '/Auth/OAuthClient',
  scheme: 'CommunityUserToken',
  query: { 'OAuthClient.ClientId': 'text' },
  answer: partnerCode,
}

/** Web sites that the app opens. Those without a page of their own show what the app has told them. */
export const sites: Record<string, Host> = {
  storefront: { ...storefront, take: storefrontPage },
  ...partners,
  'in-app-pages': builtInSite('in-app-pages', 'Dovrin'),
  market: builtInSite('visit', '市集'),
  games: builtInSite('visit', '遊戲中心'),
  cashier: builtInSite('visit', '付款'),
  'construction-web': builtInSite('visit', '建商服務'),
  help: builtInSite('help', '說明'),
  // Belongs to nobody whom the app trusts, when it is opened under another name of this machine: hostile.localhost
  hostile: builtInSite('hostile', '恭喜中獎'),
}
