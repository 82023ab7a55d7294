/*
 * Defines what the home page contains and in which order, for residents, for communities with a
 * builder, and for visitors. homeSections() builds the sections and picks those its layout names;
 * a lazy section carries just a style, perhaps a title, and the call that fetches the rest.
 * lazyContent() and campaignPages() answer those calls, so the id of a lazy section has to exist
 * as a key in lazyContent(). Items are made by the builders of blocksFor(), bound to the current
 * request.
 */
import type { Request } from '../../endpoint.ts'
import { blocksFor, link, reaction, section, servicePath, type Block } from './blocks.ts'
import { homePicturePath, posters, type Poster } from './homePictures.ts'
import { wishCards, wishLink } from './wishes.area.ts'

const allServices = link('看全部', 'app://LS_A_Clist')

/**
 * Spread into a section or tab, this tells the app where to fetch the content. The name has to
 * match a route made by lazyRoute() in home.area.ts.
 */
const lazyCall = (name: string): Block => ({ HttpMethod: 'POST', Path: `/v3.4/Component/${name}` })
/**
 * The id serves twice, as ComponentId and as the key asked of GetSection: `popular` leads to
 * GetSection/popular and so to lazyContent().popular.
 */
const lazySection = (id: string, style: string, Title?: string) =>
  section(id, style, { Title, ...lazyCall(`GetSection/${id}`) })

/** The content of the sections and tabs that load lazily, by their id. */
export function lazyContent(request: Request): Partial<Record<string, Block>> {
  // The whole record is built for each request, though the caller takes one entry.
  const { item, poster, service, offer } = blocksFor(request)
  // In ranking the flag goes to places 0 to 2, so services 201, 101 and 602 have it. appliances
  // has no title because it fills a tab of the board that already shows one. The articles in
  // living count their ids down from 26120106 to 26120101, one for each position.
  return {
    popular: {
      Title: '到府服務',
      Operations: [allServices],
      SubComponents: [101, 201, 301, 202, 104, 701].map(service),
    },
    ranking: {
      Title: '鄰居都在約',
      SubComponents: [201, 101, 602, 104, 402].map((id, place) => ({
        ...service(id),
        Additional: { Flag: place < 3 },
      })),
    },
    appliances: { SubComponents: [offer(201, 2600), offer(202, 1900), offer(402, 800), offer(104, 1800)] },
    wishes: {
      Title: '一起許願',
      Operations: [wishLink(request, 'feature')],
      SubComponents: wishCards(request, 'feature'),
    },
    productWishes: {
      Title: '想一起買',
      Operations: [wishLink(request, 'product')],
      SubComponents: wishCards(request, 'product'),
    },
    living: {
      Title: '社區大小事',
      Operations: [link('看全部', 'app://Comm?tab=1')],
      SubComponents: (
        [
          ['umbrella', '颱風來之前，陽台要做的五件事', '居家安全'],
          ['building', '第一次當管委，從哪裡開始？', '管委會'],
          ['pet', '和毛孩一起當好鄰居', '社區生活'],
          ['bulb', '公共電費怎麼省？', '節能'],
          ['tree', '中庭的樹，多久該修剪一次？', '社區維護'],
          ['books', '三分鐘看懂社區規約', '法規'],
        ] as const
      ).map(([subject, title, tag], index) =>
        item('card', subject, title, `app://adDetail?id=${26_120_106 - index}`, tag),
      ),
    },
    themes: {
      SubComponents: [{ ...poster('plant', 'app://LS_A_Clist'), SubComponents: [601, 602, 402].map(service) }],
    },
    hiddenRanking: { SubComponents: [service(101)] },
  }
}

/**
 * The answer to the lazy `campaigns` section: pages with a title, each holding one or two banners.
 */
export function campaignPages({ fileUrl }: Request): Block {
  // The banner's data travels as a JSON string inside Description, not as fields of the block, so
  // a new field belongs in the object that is stringified.
  const banner = (subject: Poster, RedirectUrl: string): Block => {
    // Takes only the first part of the poster's text, whereas poster() joins all parts.
    const [Title] = posters[subject]
    const ImageUrl = fileUrl(homePicturePath(subject, 'poster'))
    return {
      ComponentId: subject,
      Description: [JSON.stringify({ Id: subject, ImageUrl, Title, RedirectUrl, HomepageGaCgy: Title })],
    }
  }
  return {
    Title: '最新活動',
    SubComponents: [
      { Title: '本月優惠', SubComponents: [banner('towels', servicePath(601)), banner('fruit', servicePath(602))] },
      { Title: '社區活動', SubComponents: [banner('lantern', 'app://Ann'), banner('gift', 'app://inviteFamily')] },
      { Title: '毛孩專區', SubComponents: [banner('pet', servicePath(701))] },
    ],
  }
}

/**
 * Builds every section, whatever the layout. The return type is left to inference on purpose of
 * use: its keys become Name, against which the layouts are checked.
 */
function sectionsFor(request: Request) {
  const { medias, item, poster, service, serviceIcon, offer } = blocksFor(request)
  // Object.entries() returns keys as strings, hence Number(). Keys that are whole numbers come out
  // in ascending order however they are written: adding 101 after 702 would still put it first. A
  // different order needs an array.
  const icons = (titles: Record<number, string>) =>
    Object.entries(titles).map(([id, title]) => serviceIcon(Number(id), title))
  // A titled group inside a section, with a link to the list of services and its icons ordered by
  // id.
  const card = (Title: string, titles: Record<number, string>): Block => ({
    Title,
    Operations: [link('更多', 'app://LS_A_Clist')],
    SubComponents: icons(titles),
  })
  // The title also serves as the ComponentId, so titles within a board should differ. The reaction
  // has an empty path and carries just the analytics event. Content comes through rest, either as
  // ready items or, as for the appliances, as a lazy call.
  const tab = (Title: string, style: string, rest: Block) =>
    section(Title, style, { Title, Reaction: reaction('', Title), ...rest })

  // Each key equals the ComponentId of its section. home() relies on that when it hides sections,
  // since the layouts and the hiding lists use these names. The order here has no effect on the
  // page. The last tab of the board has an empty list, which shows a tab without offers.
  return {
    entrances: section('entrances', 'function_entrance'),
    banners: section('banners', 'banner', {
      SubComponents: [
        poster('cleaning', servicePath(101)),
        poster('aircon', servicePath(201)),
        poster('laundry', servicePath(301)),
      ],
    }),
    popular: lazySection('popular', 'info_1x', '到府服務'),
    ranking: lazySection('ranking', 'rank_flag', '鄰居都在約'),
    hiddenRanking: lazySection('hiddenRanking', 'rank'),
    living: lazySection('living', 'info_3x', '社區大小事'),
    themes: lazySection('themes', 'theme'),
    wishes: lazySection('wishes', 'gathrin', '一起許願'),
    productWishes: lazySection('productWishes', 'gathrin Sgathrin', '想一起買'),
    quizzes: section('quizzes', 'quiz', lazyCall('GetQuizzes')),
    campaigns: section('campaigns', 'banner_tab', { Title: '最新活動', ...lazyCall('GetCampaignBanners') }),
    welcome: section('welcome', 'welcome', {
      Title: '歡迎來到 Dovrin，先看看能為您做什麼',
      Medias: medias('building', 'strip'),
      Operations: [link('認識 Dovrin', 'app://adDetail?id=25062501')],
    }),
    communityBanners: section('communityBanners', 'banner_scs', {
      Title: '青禾生活提案',
      SubComponents: [
        item('backdrop', 'tree', '中庭野餐日', 'app://Ann', '週六下午，帶上野餐墊'),
        item('backdrop', 'books', '閱覽室新書到', 'app://Ann', '繪本與小說共 60 本'),
      ],
    }),
    communityServices: section('communityServices', 'communityServices', {
      Title: '下樓就能辦',
      Operations: [allServices],
      SubComponents: [
        item('card', 'parcel', '寄包裹', 'app://LS_A_Mode?s_mode=logistics', '交給管理室就好'),
        ...icons({ 302: '棉被送洗', 602: '水果箱', 702: '社區叫車' }),
      ],
    }),
    professional: section('professional', 'professionalHomeServices', {
      Title: '找專人幫忙',
      Operations: [link('年前清潔預約中', servicePath(101)), link('冷氣兩台有優惠', servicePath(201))],
      SubComponents: [
        card('清潔打掃', { 101: '居家清潔', 102: '廚房清潔', 103: '鐘點家事', 104: '床墊除蟎' }),
        card('家電與修繕', { 201: '洗冷氣', 202: '洗洗衣機', 401: '水電修繕', 402: '燈具安裝' }),
        card('生活幫手', { 403: '油漆諮詢', 501: '寄包裹', 701: '寵物陪伴', 702: '社區叫車' }),
      ],
    }),
    secondary: section('secondary', 'secondaryHomeServices', {
      SubComponents: icons({ 301: '送洗', 501: '寄件', 602: '水果箱', 701: '寵物', 702: '叫車' }),
    }),
    categories: section('categories', 'category', {
      Title: '服務分類',
      Medias: medias('gift', 'icon'),
      Operations: [allServices],
      SubComponents: icons({
        101: '清潔',
        201: '家電',
        301: '洗衣',
        401: '修繕',
        501: '寄件',
        601: '選物',
        701: '寵物',
      }),
    }),
    shop: section('shop', 'ecommerce', {
      Title: '居家選物',
      Operations: [allServices],
      SubComponents: [601, 602, 704].map(service),
    }),
    board: section('board', 'main', {
      SubComponents: [
        tab('本週優惠', 'main_2x2', {
          Operations: [link('看更多優惠', 'app://LS_A_Clist')],
          SubComponents: [offer(101, 2100), offer(601, 490), offer(602, 780), offer(701, 550)],
        }),
        tab('家電保養', 'main_3x2', lazyCall('GetSection/appliances')),
        tab('廚房', 'main_2x2', { SubComponents: [offer(102, 2800), offer(103, 600)] }),
        tab('搬家', 'main_2x2', { SubComponents: [] }),
      ],
    }),
    adPicture: section('adPicture', 'ad_pic', poster('pet', servicePath(701))),
    adText: section('adText', 'ad_text', link('換季了，厚棉被交給我們洗。管理室代收，三天送回。', servicePath(302))),
  }
}

/** What a host may send by mistake or ahead of the app: none of it may break the page. */
export const faultySections = (request: Request): Block[] => [
  section('oneBanner', 'banner', { SubComponents: [blocksFor(request).poster('laundry', servicePath(301))] }),
  section('noPicture', 'ad_pic'),
  section('unknown', 'hologram', { Title: '下一版才有的樣式' }),
  section('emptyList', 'info_1x', { Title: '還沒有內容的列表', SubComponents: [] }),
  lazySection('missing', 'rank_flag', '載入失敗的列表'),
  section('noCampaigns', 'banner_tab', { Title: '沒有活動的活動區', SubComponents: [] }),
  section('badJson', 'gathrin', { Title: '讀不懂的許願', SubComponents: [{ Description: ['{'] }] }),
  section('notAList', 'category', { Title: '格式錯誤的列表', SubComponents: 7 as never }),
]

/**
 * Makes a misspelt section name in a layout a type error.
 */
type Name = keyof ReturnType<typeof sectionsFor>

// prettier-ignore
const layouts: Record<'resident' | 'builder' | 'visitor', Name[]> = {
  resident: ['entrances', 'banners', 'popular', 'quizzes', 'living', 'wishes', 'campaigns', 'professional', 'ranking'],
  builder: ['entrances', 'communityBanners', 'communityServices', 'board', 'productWishes', 'shop', 'hiddenRanking', 'adText'],
  visitor: ['welcome', 'entrances', 'banners', 'categories', 'popular', 'quizzes', 'themes', 'secondary', 'adPicture'],
}

/** The sections that the member's two ad settings hide. */
export const campaignSections = ['banners', 'campaigns']
/**
 * Plain strings that are compared with ComponentId, so the compiler does not notice when a section
 * is renamed; change them along with it. Among the layouts only visitor has adPicture and only
 * builder has adText, so this setting changes nothing on the resident page.
 */
export const adSections = ['adPicture', 'adText']

/**
 * Returns the sections in the order of the layout, before any hiding: home() filters them
 * afterwards by the member's settings.
 */
export function homeSections(request: Request, layout: keyof typeof layouts) {
  // Built anew on each call, because the picture addresses depend on the request.
  const sections = sectionsFor(request)
  return layouts[layout].map((name) => sections[name])
}
