/*
 * Provides the builder's side of the app: themed icons for the home page, a larger feature area,
 * and the details for handing a user over to a member service. One ordered feature list ties these
 * together, because a position in it, counted from 1, is the action id that both screens show and
 * `redirect` looks up. The builder itself is stored on the communities in the world, and two
 * display settings sit beside it. The actions change these in place, so later answers follow them.
 */
import { defineData, type Area } from '../../../area.ts'
import { Refusal, type Request } from '../../../endpoint.ts'
import { picture } from '../../../files.ts'
import { communitiesOf } from '../../../world/devices.ts'
import { builderIds } from '../../../world/communities.ts'
import { lineIcon } from '../lineIcons.ts'
import { builderAnnouncementsIn, reception } from './builderAnnouncements.ts'
import { isUnread } from './readers.ts'

/**
 * Path data drawn in a 24-unit square. `tile` scales it by 1.5 to 36 and shifts it by 34, which
 * centres it across 104: 34 + 36 + 34. The key also names the image files, and since a tile
 * contains its feature's name, two features sharing a drawing would end up with the same label.
 */
const drawings = {
  news: 'M4 10v4h3l7 5V5l-7 5zM18 9a4 4 0 0 1 0 6',
  member: 'M3 6h18v12H3zM7 11h4M7 14h2M16 10.5v.01M14 15a2 2 0 0 1 4 0',
  repair: 'M7 10h3V7L6.5 3.5a6 6 0 0 1 8 8l6 6a2 2 0 0 1-3 3l-6-6a6 6 0 0 1-8-8z',
  checkIn: 'M5 21V10a7 7 0 0 1 14 0v11zM9 13l2 2 4-4',
  mail: 'M3 6h18v12H3zM3 7l9 6 9-6',
  phone: 'M7 3h10v18H7zM11 18h2',
  homes: 'M3 21V11l6-5 6 5v10zM15 21h6V3h-9v4M9 21v-5',
  book: 'M12 6c-3-2-6-2-9-1v14c3-1 6-1 9 1 3-2 6-2 9-1V5c-3-1-6-1-9 1zM12 6v14',
  shield: 'M12 3l8 3v6c0 4-3 8-8 9-5-1-8-5-8-9V6zM9 12l2 2 4-4',
  sofa: 'M5 11V6h14v5M3 11h4v3h10v-3h4v7H3zM6 18v2M18 18v2',
  leaf: 'M5 19C4 10 10 4 20 4c0 10-5 16-15 15zM5 19l9-9',
  question: 'M4 4h16v13h-8l-5 4v-4H4zM10 8.5a2 2 0 1 1 2 2v1M12 14v.01',
  eye: 'M2 12c5-8 15-8 20 0-5 8-15 8-20 0zM9.5 12a2.5 2.5 0 1 0 5 0 2.5 2.5 0 1 0-5 0',
  plan: 'M4 4h16v16H4zM4 12h6M14 12h6M12 4v5M14 12v4',
  calendar: 'M4 6h16v15H4zM4 10h16M8 3v5M16 3v5M9 15l2 2 4-4',
}

/**
 * Compared as a whole string in `offers`, so an added query or suffix would make the entry appear
 * in every community.
 */
const checkIn = 'app://ConstructionCheckIn'
/** Only the builder's senior club has members who check in. */
const offers = (community: string, link?: string) => link !== checkIn || community.startsWith('Velmoor')

/** `open` is how a member service opens. */
const icons: { name: string; link: string; drawing?: keyof typeof drawings; open?: object }[] = [
  { name: '建設公告', link: 'app://ConstructionAnn', drawing: 'news' },
  { name: '線上報修', link: 'app://ConstructionMember', drawing: 'repair', open: { OpenMode: 3 } },
  { name: '個人通知', link: 'app://Msg?from=builder', drawing: 'mail' },
  { name: '會館報到', link: checkIn, drawing: 'checkIn' },
  {
    name: '會員專區',
    link: 'app://ConstructionMember',
    drawing: 'member',
    open: { OpenMode: 3, ShowAuthorizationPage: true },
  },
  { name: '禾森生活', link: 'app://ConstructionMember', drawing: 'phone', open: { OpenMode: 2 } },
  { name: '保固查詢', drawing: 'shield', link: 'app://ConstructionMember', open: { OpenMode: 1 } },
  { name: '住戶手冊', link: 'app://ConstructionMember', drawing: 'book', open: { OpenMode: 3 } },
  { name: '最新建案', link: 'external://hesen.example/projects', drawing: 'homes' },
  { name: '智慧家居', link: 'app://SmartHome' },
]

/** The builder area has more features than the home page. One without a `link` opens the builder's web site. */
const features: (Omit<(typeof icons)[number], 'link'> & { link?: string })[] = [
  ...icons,
  { name: '家具優惠', drawing: 'sofa', link: 'app://ConstructionMember', open: { OpenMode: 4 } },
  { name: '關於禾森', drawing: 'leaf' },
  { name: '常見問題', drawing: 'question' },
  // The app can't open these: an unknown scheme, an unknown mode, a broken URL and a service that the host refuses.
  { name: '線上賞屋', drawing: 'eye', link: 'tour://showroom' },
  { name: '即將推出', link: 'app://ConstructionMember', open: { OpenMode: 0 } },
  {
    name: '客變紀錄',
    drawing: 'plan',
    link: 'app://ConstructionMember',
    open: { OpenMode: 3, RedirectUri: 'changes/list' },
  },
  { name: '交屋預約', drawing: 'calendar', link: 'app://ConstructionMember' },
]

/** A feature's picture replaces its label, so it includes the name. */
const tile = (name: string, path: string) =>
  picture(
    104,
    104,
    `<path d="${path}" transform="translate(34 20) scale(1.5)" fill="none" stroke="#7d421f" stroke-width="1.4" stroke-linecap="round" stroke-linejoin="round"/>
    <text x="52" y="82" text-anchor="middle" font-size="15" font-weight="600" fill="#2f3433"
      font-family="system-ui, 'PingFang TC', 'Noto Sans TC', 'Noto Sans CJK TC', sans-serif">${name}</text>`,
  )

/** Edition 0 shows the logo without the icons. */
const settings = defineData(() => ({ edition: 1, hasFeatures: true }))

/**
 * The home page gets an empty string for a missing picture, whereas `builderAreas` sends null.
 */
const pictureOf = ({ fileUrl }: Request, drawing?: string) => (drawing ? fileUrl(`/builderIcons/${drawing}.png`) : '')

function theme(request: Request) {
  const community = request.world.communities.find(({ id }) => id === request.text('com_id'))
  // Covers an unknown community as well as one without a builder; id 0 stands for no theme.
  if (!community?.builder) return { ConstructionMainId: 0 }
  // Ids are assigned before the filter, so they don't shift when an entry is dropped. Without the
  // club check-in, which is number 4, the list goes from 3 to 5, and `redirect` still finds the
  // right feature.
  return {
    ConstructionMainId: community.builder.id,
    ConstructionBackgroundImgVersion: community.builder.themeVersion,
    Icons: icons
      .map(({ name, link, drawing }, index) => ({
        IconName: name,
        IconImageLink: pictureOf(request, drawing),
        IconUrlLink: link,
        ActionId: index + 1,
        sort_idx: index,
      }))
      .filter(({ IconUrlLink }) => offers(community.name, IconUrlLink)),
    Edition: settings(request.world).edition,
    CommunityId: community.id,
  }
}

/**
 * Gathers what the app needs to open a member service, from defaults that the feature's own `open`
 * can replace.
 */
function redirect({ world, number, header, fileUrl }: Request) {
  const builder = world.communities.find(({ builder }) => builder?.id === number('constructionId'))?.builder
  // `features` starts with all of `icons`, so an id from either screen leads to the same entry.
  const action = features[number('actionId') - 1]
  // A feature without `open` has no service to hand over to. That includes number 17, 交屋預約,
  // although its link is the same as that of the working services. A builder id from before
  // `setBuilderId` changed it is refused as well.
  if (!builder || !action?.open) throw new Refusal(404001, '找不到這項服務')
  // Uses the host that the request came in on, so the address works from whichever device could
  // reach the sandbox.
  const site = `http://${header('host')}/hosts/construction-web/`
  // `open` is spread last on purpose: feature 5 turns the authorization page on, and feature 16
  // replaces the full address with a relative one.
  return {
    ShowAuthorizationPage: false,
    RedirectUri: `${site}services/${number('actionId')}`,
    PackageName: 'com.hesen.life',
    UrlScheme: 'hesenlife://home',
    DownloadPath: `${site}download`,
    ActionTitle: action.name,
    ImageUri: fileUrl(`/Builder/Production/${builder.id}/img/indexLogo.webp`),
    AuthorizationCompanyName: builder.name,
    ...action.open,
  }
}

/**
 * Lists the device's own communities that have a builder, each with its banner, unread count and
 * features.
 */
function builderAreas(request: Request) {
  const { world, device, fileUrl } = request
  const own = communitiesOf(world, device)
  // Returning an empty array from `flatMap` drops a community. For the others, a feature with a
  // link is sent as `app_view` and one without as a web address, so exactly one of the two is
  // filled in. As in `theme`, numbering comes before the filter so that the ids stay aligned with
  // `redirect`.
  return world.communities.flatMap(({ id, name: community, builder }) =>
    builder && own.includes(id)
      ? {
          com_id: id,
          construction_main_id: builder.id,
          group_img: id === reception ? null : { path: fileUrl(`/Builder/Production/${builder.id}/img/banner.webp`) },
          announcement_new_count: builderAnnouncementsIn(world).filter(
            (one) => one.community === id && isUnread(one, device.households),
          ).length,
          action_list: (settings(world).hasFeatures ? features : [])
            .map(({ name, link, drawing }, index) => ({
              construction_action_id: index + 1,
              action_name: name,
              IconImageLink: drawing ? fileUrl(`/builderTiles/${drawing}.png`) : null,
              app_view: link ?? '',
              action_link: link ? '' : `http://${request.header('host')}/hosts/construction-web/faq`,
            }))
            .filter(({ app_view }) => offers(community, app_view)),
        }
      : [],
  )
}

/**
 * The image files are generated from `features`, which contains the home page icons too, so one
 * pass covers both screens. Each drawing is served twice: as a plain icon, and as a tile with the
 * name drawn in.
 */
export default {
  title: '建商',
  routes: {
    core: [
      { method: 'GET', path: '/Theme/CheckTheme', scheme: 'CommunityUser', query: { com_id: 'text?' }, answer: theme },
      {
        method: 'GET',
        path: '/v3.12/Construction/{constructionId}/Action/{actionId}/Redirect',
        scheme: 'CommunityUserToken',
        query: { ConstructionMainId: 'number', ConstructionActionModelId: 'number' },
        answer: redirect,
      },
    ],
    construction: [{ method: 'GET', path: '/User/GetActionByCom', scheme: 'CommunityUser', answer: builderAreas }],
  },
  files: Object.fromEntries(
    features.flatMap(({ name, drawing }) =>
      drawing
        ? [
            [`/builderIcons/${drawing}.png`, lineIcon(drawings[drawing], '#7d421f', '#ffffff')],
            [`/builderTiles/${drawing}.png`, tile(name, drawings[drawing])],
          ]
        : [],
    ),
  ),
  actions: {
    setBuilderId: {
      title: '更換青禾居的建商編號',
      inputs: {
        id: { label: '編號', options: () => builderIds.map((id) => ({ value: String(id), label: String(id) })) },
      },
      run({ world, number }) {
        // Applies the same id to every community that has a builder. The id is also part of the
        // banner and logo paths, so images need to exist under each id on offer.
        for (const { builder } of world.communities) if (builder) builder.id = number('id')
        return `重新啟動後，青禾居使用建商 ${number('id')} 的樣式。`
      },
    },
    toggleBuilderIcons: {
      title: '顯示或隱藏建商在首頁的圖示',
      run({ world }) {
        // Subtracting from 1 flips between 0 and 1. The message below reads the setting again and
        // so describes the new state.
        settings(world).edition = 1 - settings(world).edition
        return settings(world).edition ? '下次切換到青禾居時會顯示圖示。' : '下次切換到青禾居時只顯示標誌。'
      },
    },
    toggleBuilderFeatures: {
      title: '關閉或開啟建設專區的所有功能',
      run({ world }) {
        // Read just by `builderAreas`, which then sends an empty feature list; the home page icons
        // and `redirect` don't depend on it.
        settings(world).hasFeatures = !settings(world).hasFeatures
        return `下次進入社區頁後，建設專區${settings(world).hasFeatures ? '恢復所有功能' : '沒有任何功能'}。`
      },
    },
  },
  samples: [
    { title: '建設專區', address: '/constructionArea', as: 'yijun', prepare: 'selectBuilderCommunity' },
    {
      title: '建設專區，沒有封面，未讀超過 99 則',
      address: '/constructionArea',
      as: 'xiulan',
      prepare: 'selectBuilderCommunity',
    },
    { title: '第三方授權認證', address: '/constructionMemberAuth', as: 'yijun', prepare: 'handOverBuilderConsent' },
  ],
} satisfies Area
