/*
 * Serves one article by its id and lets an editor change its status. The articles themselves are
 * shared constants, so a change of status is kept in a separate map for the world, and detail
 * looks there first. A withdrawn or deleted article is still sent in full with its status in
 * IsCheck; an id that isn't in newsArticles is refused.
 */
import { defineData, type Area } from '../../../area.ts'
import { Refusal, type Request } from '../../../endpoint.ts'
import { picturePath } from '../../../world/servicePictures.ts'
import { inDays } from '../../../world/time.ts'
import { dateText } from '../../../world/world.ts'
import { newsArticles, type NewsArticle } from './newsArticles.ts'

/**
 * Gives an empty string without a drawing, a plain image without a pictureLink, and otherwise an
 * image followed by two hidden inputs.
 */
function leadPicture({ drawing, pictureLink, title }: NewsArticle, fileUrl: Request['fileUrl']) {
  if (!drawing) return ''
  const picture = `src="${fileUrl(picturePath(drawing, 1))}" width="390" height="280"`
  if (!pictureLink) return `<p><img ${picture} alt=""></p>`
  // The first input is the link's code, empty here, and the second its parameter, in the same
  // order as link in newsArticles writes them.
  const inputs = `<input type="hidden" value=""><input type="hidden" value="${pictureLink}">`
  return `<p><img class="unscalableView" ${picture} alt="${title}">${inputs}</p>`
}

/** Articles that the editors have taken down or deleted since the start, with their new status. */
const changesIn = defineData(() => new Map<string, number>())

const statuses: Record<string, string> = { 1: '已發布', 0: '已下架', '-1': '已刪除' }

function detail({ world, text, fileUrl }: Request) {
  const article = newsArticles.get(text('BdId'))
  if (!article) throw new Refusal(404001, '此內容不存在')
  // The picture has to be joined on before the encoding below, so that an encoded article is one
  // JSON string. That string is then encoded again as part of the response.
  const html = leadPicture(article, fileUrl) + article.html
  // For IsCheck, the editors' change wins over the article's own status, and 1 is the default. The
  // ?? operator matters there, since 0 is a valid status.
  return {
    BdId: Number(text('BdId')),
    Title: article.title,
    StartDate: dateText(inDays(-420)),
    DueDate: dateText(inDays(article.isExpired ? -3 : 365)),
    Content: article.isEncoded ? JSON.stringify(html) : html,
    IsCheck: changesIn(world).get(text('BdId')) ?? article.status ?? 1,
    Discussion: article.discussion ?? null,
    Links: article.buttons?.map(([n, link_type, link]) => ({ n, link_type, link })) ?? null,
  }
}

export default {
  title: '文章',
  routes: { core: [{ method: 'POST', path: '/App/GetAdDetail', query: { BdId: 'text' }, answer: detail }] },
  actions: {
    setArticleStatus: {
      title: '發布、下架或刪除一篇文章',
      inputs: {
        id: { label: '文章編號', initial: '22030702' },
        status: {
          label: '狀態',
          initial: '0',
          // Object.entries puts the keys 0 and 1 first and '-1' last, so the options begin with
          // '已下架'.
          options: () => Object.entries(statuses).map(([value, label]) => ({ value, label })),
        },
      },
      run({ world, text }) {
        // The status arrives as text and is stored as a number, the form in which detail sends it.
        changesIn(world).set(text('id'), Number(text('status')))
        return `文章 ${text('id')} ${statuses[text('status')]}。`
      },
    },
  },
  samples: [
    { title: '文章，有連結、影片與留言', address: '/adDetail/25062501', as: 'yijun' },
    { title: '文章，還沒有留言', address: '/adDetail/24120502', as: 'visitor' },
    { title: '文章，有兩個按鈕', address: '/adDetail/26020902', as: 'yijun' },
    { title: '文章，圖片是連結', address: '/adDetail/26030101', as: 'yijun' },
    { title: '社區功能介紹', address: '/adDetail/250042', as: 'yijun' },
    { title: '已過期的文章', address: '/adDetail/24090101', as: 'yijun' },
    { title: '已下架的文章', address: '/adDetail/24070101', as: 'yijun', leavesPage: true },
    { title: '已下架、有留言區的文章', address: '/adDetail/24060101', as: 'yijun' },
    { title: '已刪除的文章', address: '/adDetail/24050101', as: 'yijun', leavesPage: true },
    { title: '不存在的文章', address: '/adDetail/1', as: 'yijun', showsErrors: true, leavesPage: true },
  ],
} satisfies Area
