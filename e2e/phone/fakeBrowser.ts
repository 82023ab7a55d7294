import type { Page } from '@playwright/test'
import type { FakePhone } from './fakePhone.ts'

interface OpenOptions {
  url: string
  height: number
  preShowScript: string
}

interface Target {
  id: string
}

/** Gives the phone the in-app browser's plugin. Every native view is a page of its own here. */
export function fakeBrowser(phone: FakePhone, app: Page) {
  const views = new Map<string, Page>()
  let opened = 0
  const hidden = new Set<string>()
  const log: string[] = []
  const view = ({ id }: Target) => {
    const page = views.get(id)
    if (!page) throw new Error('WebView is not initialized')
    return page
  }
  const emit = (event: string, data: object) => void phone.emit(`CapgoInAppBrowser.${event}`, data).catch(() => {}) // the app may be gone at the end

  async function open({ url, height, preShowScript }: OpenOptions) {
    const id = `view-${++opened}`
    const page = await app.context().newPage()
    const { width } = app.viewportSize() ?? { width: 390 }
    await page.setViewportSize({ width, height })
    // Frames get it too, as on phones.
    await page.exposeFunction('tellPlugin', (message: string) => {
      log.push(message)
      emit('messageFromWebview', { ...(JSON.parse(message) as object), id })
    })
    await page.addInitScript(`
      window.mobileApp = { postMessage: (message) => tellPlugin(JSON.stringify(message)) };
      ${preShowScript}`)
    page.on('framenavigated', (frame) => {
      if (frame === page.mainFrame()) emit('urlChangeEvent', { id, url: frame.url() })
    })
    page.on('load', () => emit('browserPageLoaded', { id }))
    page.on('close', () => views.delete(id) && emit('closeEvent', { id, url: page.url() }))
    views.set(id, page)
    await page.goto(url)
    return { id }
  }

  const setHidden = (isHidden: boolean) => (target: Target) => {
    view(target)
    if (isHidden) hidden.add(target.id)
    else hidden.delete(target.id)
  }

  Object.assign(phone.answers, {
    'CapgoInAppBrowser.openWebView': open,
    'CapgoInAppBrowser.setUrl': (target: Target & { url: string }) =>
      void view(target)
        .goto(target.url)
        .catch(() => {}),
    'CapgoInAppBrowser.executeScript': (target: Target & { code: string }) =>
      void view(target)
        .evaluate(target.code)
        .catch(() => {}),
    'CapgoInAppBrowser.goBack': async (target: Target) => ({ canGoBack: (await view(target).goBack()) !== null }),
    'CapgoInAppBrowser.updateDimensions': {},
    'CapgoInAppBrowser.show': setHidden(false),
    'CapgoInAppBrowser.hide': setHidden(true),
    'CapgoInAppBrowser.close': async (target: Target) => {
      await view(target).close()
      await app.bringToFront() // a browser draws nothing in the background
    },
    'StatusBar.getInfo': { height: 24 },
  })

  return {
    /** The messages of web pages, which the plugin writes into the phone's log. */
    log,
    /** The native views that the user sees. */
    shown: () => [...views].filter(([id]) => !hidden.has(id)).map(([, page]) => page),
  }
}
