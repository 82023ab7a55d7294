/*
 * Mounts a minimal Framework7 app with one page and five tabs, by whose times bench.mjs divides
 * those of the real app.
 */
import '../../src/ui/framework7'
import type { Router } from 'framework7/types'
import { f7App, f7Navbar, f7Page, f7Toolbar, f7View } from 'framework7-vue'
import { createApp, h } from 'vue'

const page = () => h(f7Page, () => [h(f7Navbar, { title: '首頁' }), '社區生活'])
const tabs = () => ['首頁', '服務', '社區', '錢包', '個人'].map((tab) => h('button', tab))
/**
 * The benchmark finds the tab to tap by `mainToolbar`.
 */
const view = () => h(f7View, { main: true, url: '/' }, () => h(f7Toolbar, { bottom: true, class: 'mainToolbar' }, tabs))

const routes: Router.RouteParameters[] = [
  { path: '/', component: { render: page } },
  {
    path: '/second',
    // Imported on opening, so the measured time includes loading the script.
    async: ({ resolve }) => void import('./secondPage').then((second) => resolve({ component: second.default })),
  },
]

createApp(() => h(f7App, { theme: 'md', routes }, view)).mount('#app')
