import { ref, watch } from 'vue'
import { listOf } from '@/base/data'
import { committeeAllTypes } from '@/backend/endpoints/committee'
import { dataOf } from '@/backend/http'
import { useLoad } from '@/shell/page/useLoad'
import { idOf, readArticles, type ArticlePage } from './articlePaging'

const recommendedCount = 3

async function readOverview() {
  const [{ articles, total }, typesAnswer] = await Promise.all([readArticles({ Quantity: 13 }), committeeAllTypes()])
  // Types with the same SortIdx show in reverse order.
  const types = [...listOf(dataOf(typesAnswer).MainTypes)].sort((a, b) => b.SortIdx - a.SortIdx).reverse()
  if (!types.length) return null
  const firstPage: ArticlePage = { items: articles.slice(recommendedCount), next: { ids: articles.map(idOf), total } }
  return { recommended: articles.slice(0, recommendedCount), firstPage, types }
}

/** The featured and recommended articles, the types, and the start of the list of all articles. */
export function useArticles(isInView: () => boolean) {
  const { data: overview, waiting, failure, load } = useLoad(readOverview, null, { reloads: false })
  const {
    data: featured,
    waiting: waitingForFeatured,
    load: loadFeatured,
  } = useLoad(async () => (await readArticles({ Quantity: 20, IsMarquee: true })).articles, [])
  const refresh = () => Promise.all([load(), loadFeatured()])
  watch(isInView, (inView) => inView && !overview.value && !waiting.value && refresh())

  const typeId = ref(0)
  /** Changes with every successful load, which starts the types' lists afresh. */
  const edition = ref(0)
  watch(overview, () => {
    typeId.value = 0
    edition.value++
  })

  return { overview, waiting, failure, featured, waitingForFeatured, typeId, edition, refresh }
}
