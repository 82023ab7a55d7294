import { defineTexts } from './messages'

const { t } = defineTexts<[{ HostWords: Record<string, string> }]>({ HostWords: {} })

/**
 * A word that hosts send in Chinese only, in the app's language: see `HostWords` in en.json. A word that isn't there
 * stays as it is. For showing only, never to compare.
 */
export function hostWord(word: string) {
  const key = `HostWords.${word}` as const
  const text = t(key)
  return text === key ? word : text
}
