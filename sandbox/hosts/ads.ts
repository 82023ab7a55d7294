/*
 * Builds the ads for the app's pages from one list of posters and answers them in four groups:
 * cards, bills, notices and a modal. Cards, bills and notices are made once at load, while the
 * text card and the modal are made per call because they depend on the device, the file address or
 * the clock. The choice between full and empty groups falls in choose, which reads the member's
 * HideUserInterface switch.
 */
import { ads, draw, type Poster } from '../ads.ts'
import { Refusal, type Host, type Request } from '../endpoint.ts'
import { picturePath } from '../world/servicePictures.ts'
import { zonedText } from '../world/time.ts'
import { findPerson } from '../world/world.ts'

const hour = 3_600_000

const picture = (poster: Poster, width: number, height: number) => [{ MediaType: 0, Path: draw(poster, width, height) }]
const reaction = (Path: string, Value: string) => ({ Path, GoogleAnalytics: { Event: '廣告', Value } })
const services = (title: string) => reaction('app://LS_A_Clist', title)

const cards = ads.map((poster, index) => ({
  ComponentId: `card-${index}`,
  Medias: picture(poster, 343, 110),
  Additional: { DynamicData: { AdTag: '廣告' } },
  Reaction: services(poster.title),
}))

/**
 * Without a default community the parameter falls back to the text 'null', so the link reads
 * ComId=null.
 */
function textCard(community = 'null') {
  const Reaction = reaction(`app://postal?ComId=${community}`, '智慧櫃')
  return {
    ComponentId: 'card-text',
    Title: '管理室沒開也能收包裹？<b>智慧櫃</b>幫您收。',
    Style: { BlockBackgroundColor: '#fff1d6' },
    SubComponents: [{ ComponentId: 'card-text-more', Title: '查看我的包裹', Reaction }],
    Reaction,
  }
}

/**
 * Sort repeats the poster's place in the list, so the order of ads is also the order given to the
 * app.
 */
const bills = ads.map((poster, index) => ({
  ComponentId: `bill-${index}`,
  Medias: picture(poster, 343, 110),
  Additional: { DynamicData: { Sort: index } },
  Reaction: services(poster.title),
}))

const notices = ads.map(({ title }, index) => ({
  ComponentId: `notice-${index}`,
  Title: title,
  Additional: { DynamicData: { Sort: index } },
  Reaction: services(title),
}))

/**
 * Slicing gives one modal, or none if there are no posters. The period runs from 24 hours ago to 7
 * days ahead of the call, so it includes the present moment.
 */
const modals = ({ fileUrl }: Request) =>
  ads.slice(0, 1).map((poster) => ({
    ComponentId: 'modal-0',
    Title: poster.title,
    Medias: [{ MediaType: 0, Path: fileUrl(picturePath('cleaning', 1)) }],
    Operations: [{ Reaction: reaction('', '關閉') }],
    SubComponents: [
      { ComponentId: 'modal-0-later', Title: '下次再說', Reaction: reaction('noRedirect', '下次再說') },
      { ComponentId: 'modal-0-go', Title: '去看看', Reaction: services(poster.title) },
    ],
    Additional: {
      Start: { DateTime: zonedText(Date.now() - 24 * hour) },
      End: { DateTime: zonedText(Date.now() + 7 * 24 * hour) },
      DynamicData: { Subtitle: poster.line, IsTop: true },
    },
  }))

function choose(request: Request) {
  const { world, device, text } = request
  // The code in the body must name the same device as the token, and this is checked before
  // anything is looked up.
  if (text('DeviceCode') !== device.code) throw new Refusal(403000, 'The DeviceCode is not that of the token')
  const member = findPerson(world, device.member)
  // Nobody signed in leaves this undefined, which counts as not hidden, so such a device gets the
  // ads.
  const hidden = member?.account.adSwitches.HideUserInterface
  // Hiding keeps the four keys with empty lists, so the shape of the answer stays the same.
  return {
    Ad2SpecificStyleMemberComponent: hidden
      ? { ad_card: [], ad_bill: [], ad_notices: [], ad_modal: [] }
      : {
          ad_card: [...cards, textCard(device.defaultCommunity)],
          ad_bill: bills,
          ad_notices: notices,
          ad_modal: modals(request),
        },
    Settings: { CacheLifetime: zonedText(Date.now() + hour), IntervalBlock: 3 },
  }
}

/** The ads inside of pages. */
export const adService: Host = {
  base: '/api',
  patch: ['POST', 'PUT', 'DELETE'],
  routes: [
    {
      method: 'POST',
      path: '/AppUser/GetAd',
      scheme: ['DovrinMemberAuthenticationHandler', 'DovrinDeviceAuthenticationHandler'],
      body: { UserCommunityList: 'list', GPS: 'record?', LanguageCultureName: 'text', DeviceCode: 'text' },
      answer: choose,
    },
  ],
}
