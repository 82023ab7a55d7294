import { readonly, ref, shallowRef } from 'vue'
import type { Catalogue, Entry } from './assemble'
import zhTW from './zhTW'

export type Language = 'zhTW' | 'en'
export type Values = Record<string, string | number>

const htmlLanguage = { zhTW: 'zh-Hant-TW', en: 'en' }
const catalogue = shallowRef<Catalogue>(zhTW)
const current = ref<Language>('zhTW')

export const language = readonly(current)

function find(path: string): Entry | undefined {
  let entry: Entry | undefined = catalogue.value
  for (const name of path.replace(/\[(\d+)]$/, '.$1').split('.')) {
    if (typeof entry !== 'object') return undefined
    entry = Array.isArray(entry) ? entry[Number(name)] : entry[name]
  }
  return entry
}

/** The text at a key path with its `{name}`s filled; a path that leads nowhere shows as itself. */
export function t(path: string, values: Values = {}): string {
  const text = find(path)
  if (typeof text !== 'string') return path
  return text.replace(/{([^{}]+)}/g, (placeholder, name: string) => String(values[name] ?? placeholder))
}

/** The texts of an array entry: tab labels, weekday names, the pieces of a sentence. */
export function tList(path: string): string[] {
  const texts = find(path)
  return Array.isArray(texts) ? texts : []
}

let wanted: Language = 'zhTW'

async function show(code: Language) {
  wanted = code
  const texts = code === 'en' ? (await import('./en')).default : zhTW
  if (wanted !== code) return
  catalogue.value = texts
  current.value = code
  document.documentElement.lang = htmlLanguage[code]
}

/** English is a file of its own: when it can't be loaded, the app still starts. */
export const startLanguage = () =>
  show(localStorage.getItem('language') === 'en' ? 'en' : 'zhTW').catch(() => show('zhTW'))

export function switchLanguage(code: Language) {
  localStorage.setItem('language', code)
  return show(code)
}
