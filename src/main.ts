import './base/blockedStorage'
import './ui/doubleTaps'
import './ui/focusRing'
import './ui/framework7'
import { createPinia } from 'pinia'
import { createApp } from 'vue'
import { reportUncaught } from './base/crashLog'
import { lazy } from './base/lazy'
import { startLanguage } from './i18n/messages'
import { appRoutes } from './routes'
import AppShell from './shell/frame/AppShell.vue'
import { guessSignIn, restoreOnce } from './shell/startup/restore'
import { setWebPageOpener } from './shell/webPages'
import { afterNextPaint } from './ui/afterNextPaint'

reportUncaught()
setWebPageOpener(lazy(async () => (await import('./navigation/browser/browser')).Browser))

// A page in the in-app browser could embed the signed-in app and trick the user into tapping it (clickjacking).
const isInsideItself = 'ancestorOrigins' in location && location.ancestorOrigins.contains(location.origin)

const app = createApp(AppShell, { routes: appRoutes }).use(createPinia())

// No top-level await: the lazily loaded English texts import this chunk, which would deadlock.
void startLanguage().then(async () => {
  if (isInsideItself) return
  guessSignIn()
  // Reports component errors as uncaught errors; Vue would only log them.
  app.config.errorHandler = (error) => reportError(error)
  app.mount('#app')
  await afterNextPaint()
  setTimeout(restoreOnce, 50) // after an early tap has been answered
  const { startApp, homeDrawn } = await import('./start')
  await homeDrawn
  startApp()
})
