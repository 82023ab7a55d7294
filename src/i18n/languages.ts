import type { Catalogue } from './catalogue'

interface LanguageRow {
  name: string
  /** For the `lang` attribute, and for dates. */
  locale: string
  /** Loads every feature's texts at once. Those of Chinese are shipped with the pages. */
  load?: () => Promise<{ default: Catalogue[] }>
}

/** The keys are also the names of the JSON files with the texts. */
const rows = {
  zhTW: { name: '繁體中文', locale: 'zh-Hant-TW' },
  en: { name: 'English', locale: 'en', load: () => import('./english') },
} satisfies Record<string, LanguageRow>

export type Language = keyof typeof rows

export const languages: Record<Language, LanguageRow> = rows
