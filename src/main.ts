import './ui/framework7'
import { createApp } from 'vue'
import { startLanguage } from './i18n/messages'
import { appRoutes } from './routes'
import AppShell from './shell/AppShell.vue'
import { startApp } from './shell/start'

// No top-level await: the English catalogue is loaded by modules that would wait for this one to end.
void startLanguage().then(() => {
  startApp()
  createApp(AppShell, { routes: appRoutes }).mount('#app')
})
