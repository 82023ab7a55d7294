import { computed, shallowRef } from 'vue'
import { findEntry, type Catalogue, type ListKey, type TextKey } from './catalogue'
import { languages, type Language } from './languages'
import shared from './zhTW.json'

type Values = Record<string, string | number>

/** Fills one `{name}`. `{count|day|days}` is the word that fits the number, for texts of languages with plurals. */
function fill(placeholder: string, content: string, values: Values) {
  const [name = '', one, other = ''] = content.split('|')
  if (!(name in values)) return placeholder
  const value = String(values[name] ?? '') // servers also send null for names that the types promise
  if (one === undefined) return value
  return value === '1' ? one : other
}

/** The keys that a `t` or `tList` accepts, for tables of keys: `title: KeyOf<typeof t>`. */
export type KeyOf<Lookup extends (key: never) => unknown> = Parameters<Lookup>[0]

/** Without `translations`, the texts are the Chinese ones that the pages bring. */
const current = shallowRef<{ code: Language; translations?: Catalogue[] }>({ code: 'zhTW' })

export const language = computed(() => current.value.code)

/**
 * Creates a feature's `t` and `tList` from its zhTW.json and those of other features whose texts it shows.
 * The shared texts (`General` and the app frame's) are always included.
 */
export function defineTexts<Own extends Catalogue[]>(...own: Own) {
  type Known = Own[number] | typeof shared
  const chinese = [...own, shared]
  const find = (key: string) => findEntry(current.value.translations ?? chinese, key)

  return {
    /** The text with its `{name}` placeholders filled. An unknown key shows as itself. */
    t: (key: TextKey<Known>, values: Values = {}): string => {
      const text = find(key)
      if (typeof text !== 'string') return key
      return text.replace(/{([^{}]+)}/g, (placeholder, content: string) => fill(placeholder, content, values))
    },

    /** The texts of an array: tab labels, weekday names, the pieces of a sentence. */
    tList: (key: ListKey<Known>): string[] => {
      const texts = find(key)
      return Array.isArray(texts) ? texts : []
    },
  }
}

/** For code that shows shared texts only. A feature imports these from its own texts.ts. */
export const { t, tList } = defineTexts()

let wanted: Language = 'zhTW'

async function show(code: Language) {
  wanted = code
  const { load, locale } = languages[code]
  const translations = load && (await load()).default
  if (wanted !== code) return
  current.value = { code, translations }
  document.documentElement.lang = locale
}

/** Applies the stored language. Falls back to Chinese when another language's texts can't be loaded. */
export function startLanguage() {
  const stored = localStorage.getItem('language')
  const codes = Object.keys(languages) as Language[]
  return show(codes.find((code) => code === stored) ?? 'zhTW').catch(() => show('zhTW'))
}

export function switchLanguage(code: Language) {
  localStorage.setItem('language', code)
  return show(code)
}
