import '../../src/ui/framework7'
import { f7App, f7Navbar, f7Page, f7Toolbar, f7View } from 'framework7-vue'
import { createApp, h } from 'vue'

const page = () => h(f7Page, () => [h(f7Navbar, { title: '首頁' }), '社區生活'])
const tabs = () => ['首頁', '服務', '社區', '錢包', '個人'].map((tab) => h('button', tab))
const view = () => h(f7View, { main: true, url: '/' }, () => h(f7Toolbar, { bottom: true, class: 'mainToolbar' }, tabs))

createApp(() => h(f7App, { theme: 'md', routes: [{ path: '/', component: { render: page } }] }, view)).mount('#app')
