/*
 * Composes the sample campaign tabs once, when the module loads. `picture` turns a title, a line,
 * a colour name and an SVG fragment into a poster, and `banner` has it drawn and wraps it in the
 * fields that the page gets. The points banner takes its Guid from `pointsGift`, so the link
 * follows the gift's id.
 */
import { colours, draw, type Poster } from '../ads.ts'
import { pointsGift } from './gifts.ts'

/**
 * A bare fragment without an `svg` element around it, like the two below; their shapes stay within
 * 0 to 100 both ways.
 */
const box = `<rect x="22" y="46" width="56" height="46" rx="4" fill="#ff773d"/>
  <rect x="17" y="34" width="66" height="15" rx="4" fill="#fcbb5d"/><path d="M45 34h10v58H45z" fill="#faf9f0"/>
  <path d="M50 34c-24-2-20-24-6-17 5 3 6 10 6 17 0-7 1-14 6-17 14-7 18 15-6 17z" fill="#ff773d"/>`
const card = `<rect x="12" y="38" width="76" height="48" rx="7" fill="#3876c0"/>
  <rect x="20" y="56" width="60" height="22" rx="4" fill="#8fb6e2"/><circle cx="66" cy="46" r="15" fill="#fcbb5d"/>
  <path d="M66 38v16M58 46h16" stroke="#ff773d" stroke-width="4"/>`
const car = `<path d="M10 78l5-20q2-7 9-7h40q8 0 12 8l10 11q3 3 3 8z" fill="#15beae"/>
  <path d="M27 57h17v11H24zM50 57h14l8 11H50z" fill="#faf9f0"/>
  <circle cx="30" cy="81" r="9" fill="#3876c0"/><circle cx="70" cy="81" r="9" fill="#3876c0"/>`

const picture = (title: string, line: string, ground: keyof typeof colours, drawing: string): Poster => ({
  title,
  line,
  ground: colours[ground],
  drawing,
})

/**
 * Subpages reuse the banner's line, ground and drawing under their own title, at 220 by 79 instead
 * of 343 by 130. `Sort` counts from 1 in the order given, and without subpages the field is null,
 * not an empty list.
 */
const banner = (
  Id: number,
  poster: Poster,
  RedirectUrl: string,
  subpages?: [title: string, RedirectUrl: string][],
) => ({
  Id,
  Name: poster.title,
  ImageUrl: draw(poster, 343, 130),
  RedirectUrl,
  SubpageGaCgy: poster.title,
  Subpages:
    subpages?.map(([Title, RedirectUrl], index) => ({
      Title,
      ImageUrl: draw({ ...poster, title: Title }, 220, 79),
      RedirectUrl,
      GaCgy: Title,
      Sort: index + 1,
    })) ?? null,
})

/** What the campaign page shows, tab by tab. */
export const campaignPages = [
  {
    PageId: 1,
    Name: '本月活動',
    Banners: [
      banner(11, picture('刮刮卡天天玩', '優惠券、Mobbo幣等你刮', 'blue', card), 'app://game'),
      banner(12, picture('送你 50 點 Mobbo幣', '點一下就領取', 'amber', box), `app://Ticket_GET?Guid=${pointsGift}`, [
        ['我的優惠券', 'app://myTickets'],
        ['我的點數', 'app://myBonus'],
      ]),
    ],
  },
  {
    PageId: 2,
    Name: '社區充電',
    Banners: [
      banner(21, picture('回家就充電', '社區停車場的充電樁開放使用', 'teal', car), ''),
      // Its picture has been taken down.
      {
        ...banner(22, picture('充電優惠', '', 'teal', car), 'app://myTickets'),
        ImageUrl: '/hosts/files/campaigns/gone.png',
      },
    ],
  },
]
