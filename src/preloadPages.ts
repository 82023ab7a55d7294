/** The pages with the most code, and the one behind a tab. `compiledEarly` in `vite.config.ts` lists them, too. */
const pages = [
  () => import('./community/main/CommunityMainPage.vue'),
  () => import('./chat/room/ChatDetailPage.vue'),
  () => import('./homeservice/orders/detail/ServiceOrderDetailPage.vue'),
  () => import('./homeservice/checkout/ServiceCheckoutPage.vue'),
]

/** Loads them one by one, so that they open at once when they are needed. */
export async function preloadPages(idle: () => Promise<unknown>) {
  for (const load of pages) {
    await idle()
    await load()
  }
}
