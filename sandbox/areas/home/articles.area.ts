/*
 * Serves the community articles and each member's saved ones, to the app through the core routes
 * and to a web page through the content host. Everything is read from and written to the station
 * of the request's world, so an article saved on one host is also saved on the other.
 * articleRecord() gives articles their common form, from which the list of saved ones picks a few
 * fields. Publishing puts a new article at the front of the same list.
 */
import type { Area } from '../../area.ts'
import { Refusal, type Request, type Route } from '../../endpoint.ts'
import { site } from '../../site.ts'
import { articleTypes, stationIn } from '../../world/articles.ts'
import { picturePath } from '../../world/servicePictures.ts'

/**
 * Derived from what stationIn() returns, so it follows changes to the articles there.
 */
type Article = ReturnType<typeof stationIn>['articles'][number]

/**
 * An article without a drawing gets an empty picture address, and one whose type is not in
 * articleTypes gets an undefined type name.
 */
const articleRecord = ({ fileUrl }: Request, { id, type, drawing, title }: Article) => ({
  Id: id,
  Title: title,
  Title_img: drawing ? fileUrl(picturePath(drawing, 1)) : '',
  MainTypeId: type,
  MainTypeName: articleTypes.find(({ MainTypeId }) => MainTypeId === type)?.MainTypeName,
  SubTypeId: 0,
  SubTypeName: '',
  AbstractNote: '住得舒服，往往只差幾個小習慣。編輯部整理了住戶與師傅最常分享的做法，照著做就能上手。',
})

function listArticles(request: Request) {
  const type = request.number('MainTypeId')
  const { articles } = stationIn(request.world)
  // The marquee takes the articles at positions 3 to 6 and ignores the type. Otherwise a type of 0
  // or none at all means every article.
  const matches =
    request.text('IsMarquee') === 'true'
      ? articles.slice(3, 7)
      : articles.filter((article) => !type || article.type === type)
  const skip = request.number('Skip')
  // Skip 10 with Quantity 5 gives positions 10 to 14. Total counts the matches before paging, and
  // a page past the end sends null for Articles, not an empty list.
  const page = matches.slice(skip, skip + request.number('Quantity'))
  return {
    Articles: page.length ? page.map((article) => articleRecord(request, article)) : null,
    Total: matches.length,
  }
}

/**
 * Keeps the order of the saved list. Entries of other members, and entries whose article is found
 * nowhere, drop out because flatMap() flattens their empty array away.
 */
function listSaved(request: Request) {
  const { articles, withdrawn, saved } = stationIn(request.world)
  return saved.flatMap(({ member, id }) => {
    // Withdrawn articles are searched too, so a saved one stays in the list after it is taken
    // down; IsCheck is then false, as it tells whether the article is still among the published
    // ones.
    const article = [...articles, ...withdrawn].find((other) => other.id === id)
    if (!article || member !== request.member.id) return []
    const { Title, Title_img: TitleImg, MainTypeName: TypeName } = articleRecord(request, article)
    return {
      KeepId: id + 50_000,
      KeepType: 1,
      NewsId: id,
      TypeName,
      TitleImg,
      Title,
      IsCheck: articles.includes(article),
    }
  })
}

const saveRoute: Route = {
  method: 'PUT',
  path: '/Committee/AddToFavorites',
  scheme: 'CommunityUser',
  body: { KeepType: 'number', KeepIndex: 'number', IsCheck: 'number' },
  answer({ world, device: { member }, number }) {
    if (!member) throw new Refusal(403000, '請先登入會員')
    const station = stationIn(world)
    const id = number('KeepIndex')
    // The old entry is removed first in either case. Saving again therefore moves the article to
    // the front without a duplicate, and IsCheck 0 ends here as a removal.
    station.saved = station.saved.filter((entry) => entry.member !== member || entry.id !== id)
    if (number('IsCheck')) station.saved.unshift({ member, id })
  },
}

const siteRoutes: Route[] = [
  saveRoute,
  {
    method: 'POST',
    path: '/Articles',
    // The page gets all articles at once, with no paging or filter.
    answer: (request) => stationIn(request.world).articles.map((article) => articleRecord(request, article)),
  },
]

export default {
  title: '交流廳：社區情報站與收藏',
  hosts: { content: site(`${import.meta.dirname}/articles.html`, '社區情報站', siteRoutes) },
  routes: {
    core: [
      saveRoute,
      { method: 'GET', path: '/Committee/AllTypes', answer: () => ({ MainTypes: articleTypes }) },
      {
        method: 'GET',
        path: '/Committee/ComitteeArticleList',
        scheme: 'CommunityUser',
        query: { Quantity: 'number', Skip: 'number?', MainTypeId: 'number?', IsMarquee: 'text?' },
        answer: listArticles,
      },
      { method: 'GET', path: '/Committee/Favorite', scheme: 'CommunityUserToken', answer: listSaved },
    ],
  },
  actions: {
    publishArticle: {
      title: '發表一篇文章',
      inputs: { title: { label: '標題', initial: '寒流來襲，熱水器安全檢查三步驟' } },
      run({ world, text }) {
        const { articles } = stationIn(world)
        // The id is computed before the insertion: with 12 articles the new one is 9112 and the
        // next 9113. Inserting at the front also shifts the marquee's positions by one.
        articles.unshift({ id: 9100 + articles.length, type: 2, drawing: 'faucet', title: text('title') })
        return `已發表「${text('title')}」`
      },
    },
  },
  samples: [
    { title: '社區情報站', address: '/informationStation/1', as: 'yijun' },
    { title: '收藏的服務', address: '/favorites/0', as: 'yijun' },
    { title: '收藏的文章', address: '/favorites/1', as: 'yijun' },
    { title: '收藏，還沒有內容', address: '/favorites/0', as: 'zhihao' },
    { title: '收藏，試辦社區', address: '/favorites/0', as: 'zhiming' },
  ],
} satisfies Area
