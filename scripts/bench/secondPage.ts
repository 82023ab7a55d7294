/*
 * Renders a framework7 page with only a navbar and text.
 */
import { f7Navbar, f7Page } from 'framework7-vue'
import { h } from 'vue'

export default { render: () => h(f7Page, () => [h(f7Navbar, { title: '服務' }), '居家服務']) }
