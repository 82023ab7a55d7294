/*
 * Serves the home page and the parts of it that load later. GetHome picks a layout from the
 * selected community, removes what the member's ad settings hide, and returns sections of which
 * some hold only a call to one of the lazy routes. The app follows those calls to GetSection,
 * GetCampaignBanners or GetQuizzes. The content itself is built in homeLayouts.ts; an action can
 * put faulty sections at the top of the page.
 */
import { defineData, type Area } from '../../area.ts'
import { Refusal, type Request, type Route } from '../../endpoint.ts'
import { quizSectionItems } from '../../world/quizzes.ts'
import { findDevice, findPerson } from '../../world/world.ts'
import { link } from './blocks.ts'
import {
  adSections,
  campaignPages,
  campaignSections,
  faultySections,
  homeSections,
  lazyContent,
} from './homeLayouts.ts'
import { homePictures } from './homePictures.ts'

const settings = defineData(() => ({ hasFaultySections: false }))

function home(request: Request) {
  const { world, value, text } = request
  // Only the first community in the list counts. A missing or empty list leaves selected
  // undefined, and the page then falls back to the visitor layout, as it does for an id the world
  // does not know.
  const [selected] = (value('UserCommunityList') ?? []) as { id?: string }[]
  const community = world.communities.find(({ id }) => id === selected?.id)
  // Goes from the device code to the device, its member and that person's settings. For a phone
  // without a code or a member the chain ends in undefined, and nothing is hidden.
  const switches = findPerson(world, findDevice(world, text('DeviceCode'))?.member)?.account.adSwitches
  const hidden = [
    ...(switches?.HideOfficialActivity ? campaignSections : []),
    ...(switches?.HideUserInterface ? adSections : []),
  ]
  // A known community gives the builder layout if its builder field is set, otherwise the resident
  // one.
  const sections = homeSections(request, !community ? 'visitor' : community.builder ? 'builder' : 'resident')
  return {
    ComponentId: 'home',
    SubComponents: [
      ...(settings(world).hasFaultySections ? faultySections(request) : []),
      ...sections.filter(({ ComponentId }) => !hidden.includes(String(ComponentId))),
    ],
  }
}

function sectionContent(request: Request) {
  // The id from the path is a key of lazyContent(). An unknown one gets a 404, which is what the
  // faulty section `missing` relies on to show a failed load.
  const content = lazyContent(request)[request.text('id')]
  if (!content) throw new Refusal(404000, '找不到這個區塊')
  return content
}

/**
 * The route also admits anonymous callers, so the member is read only if the harvoauth header is
 * present; without it the items are built for no one in particular.
 */
const quizzes = (request: Request) => ({
  Operations: [link('查看更多', 'app://quiz')],
  SubComponents: quizSectionItems(request.world, request.header('harvoauth') ? request.member.id : undefined),
})

/** A new phone asks before it has a device code. */
const body = { UserCommunityList: 'list?', GPS: 'record?', LanguageCultureName: 'text', DeviceCode: 'text?' } as const

/**
 * The path must stay equal to the one lazyCall() writes in homeLayouts.ts, or the sections would
 * call a route that does not exist. All of these take the same body as GetHome.
 */
const lazyRoute = (name: string, scheme: Route['scheme'], answer: Route['answer']): Route => ({
  method: 'POST',
  path: `/v3.4/Component/${name}`,
  serverDriven: true,
  scheme,
  body,
  answer,
})

export default {
  title: '首頁',
  routes: {
    core: [
      { method: 'POST', path: '/v3.4/Component/GetHome', body, answer: home },
      lazyRoute('GetSection/{id}', undefined, sectionContent),
      lazyRoute('GetCampaignBanners', 'CommunityUser', campaignPages),
      lazyRoute('GetQuizzes', ['CommunityUserTokenOrAnonymous', undefined], quizzes),
    ],
  },
  files: homePictures,
  actions: {
    toggleFaultySections: {
      title: '首頁加上或拿掉有問題的區塊',
      run({ world }) {
        // Stored for the world and read by home() on each request, so the change shows when the
        // page is next loaded.
        const hasThem = (settings(world).hasFaultySections = !settings(world).hasFaultySections)
        return hasThem ? '下拉首頁，就會收到未知、空白、載入失敗與格式錯誤的區塊。' : '首頁恢復正常。'
      },
    },
  },
  samples: [
    { title: '首頁', address: '/', as: 'yijun' },
    { title: '首頁，建商的社區', address: '/', as: 'yijun', prepare: 'switchedToSecondCommunity' },
    { title: '首頁，還沒有社區', address: '/', as: 'visitor' },
    { title: '首頁，充電中', address: '/', as: 'zhihao', prepare: 'startedCharging' },
    { title: '首頁，彈出廣告', address: '/', as: 'yijun', prepare: 'adPopupNotClosedYet' },
  ],
} satisfies Area
