/*
 * Checks the text files themselves and the functions that look texts up. The first tests load
 * every JSON file under `src` and compare keys, placeholders and punctuation across folders and
 * languages. The others go through `t`, `tList`, `RichText` and the language switch with real
 * texts, so they also depend on the wording of a few shared entries.
 */
import { mount } from '@vue/test-utils'
import { afterEach, expect, it } from 'vitest'
import type { Catalogue, Entry } from './catalogue'
import { languages, type Language } from './languages'
import { defineTexts, language, startLanguage, switchLanguage, t, tList } from './messages'
import { RichText } from './RichText'

// The language is module state and is also kept in localStorage, so without this a test in English
// would affect the next one.
afterEach(() => switchLanguage('zhTW'))

/**
 * Lists each text's path with its placeholders: `{ General: { DaysAgo: '{Time}天前' } }` gives
 * `['.General.DaysAgo', '{Time}']`. Placeholders are sorted because word order differs between
 * languages, and those with `|` are left out because plural forms needn't exist in both.
 */
const paths = (entry: Entry, path = ''): [string, string][] =>
  typeof entry === 'string'
    ? [[path, (entry.match(/{[^{}|]+}/g) ?? []).sort().join()]]
    : Object.entries(entry).flatMap(([name, inner]) => paths(inner, `${path}.${name}`))

const files = import.meta.glob<Catalogue>('/src/**/*.json', { eager: true, import: 'default' })
const folders = [...new Set(Object.keys(files).map((file) => file.replace(/\/\w+\.json$/, '')))]
/**
 * A missing file counts as an empty one, so a folder with Chinese texts but no translation fails
 * the comparison.
 */
const pathsIn = (folder: string, code: Language) => paths(files[`${folder}/${code}.json`] ?? {})
const others = (Object.keys(languages) as Language[]).filter((code) => code !== 'zhTW')

it.each(folders)('has the same keys and placeholders in every language: %s', (folder) => {
  for (const code of others) {
    // `HostWords` translates what hosts send in Chinese, so it has no Chinese counterpart.
    const translated = pathsIn(folder, code).filter(([path]) => !path.startsWith('.HostWords.'))
    // Compares ordered lists, so the keys must also stand in the same order in both files.
    expect(translated, code).toEqual(pathsIn(folder, 'zhTW'))
  }
})

it('defines no key in two files', () => {
  const keys = folders.flatMap((folder) => pathsIn(folder, 'zhTW').map(([key]) => key))
  // Collects every path that contains others: '.General.Ok' adds '.General' and the empty root. A
  // key that is a text in one file and a section in another is thus caught as well.
  const groups = new Set(keys.flatMap((key) => [...key.matchAll(/\./g)].map(({ index }) => key.slice(0, index))))
  // Keeps the test from passing because the glob found nothing.
  expect(keys.length).toBeGreaterThan(300)
  expect(keys.filter((key, index) => keys.indexOf(key) !== index || groups.has(key))).toEqual([])
})

const textsOf = (entry: Entry): string[] =>
  typeof entry === 'string' ? [entry] : Object.values(entry).flatMap((inner: Entry) => textsOf(inner))

it('has no full-width marks in English texts', () => {
  const texts = folders.flatMap((folder) => textsOf(files[`${folder}/en.json`] ?? {}))
  // Matches a full-width mark only if neither neighbour is a Chinese character: 'Done！' is
  // reported, '好！' is not.
  const mark = /(?<!\p{Script=Han})[\u203b\u3001-\u303f\uff01-\uff5e](?!\p{Script=Han})/u
  const isChinese = (text: string) => /^\p{Script=Han}/u.test(text)
  expect(texts.filter((text) => mark.test(text) && !isChinese(text))).toEqual([])
})

it('looks texts up by path, element and placeholder', () => {
  expect(t('General.MinutesAgo', { Time: 5 })).toBe('5分鐘前')
  expect(t('General.NavOptions[2]')).toBe('快捷')
  expect(tList('General.NavOptions')).toHaveLength(6)
  // @ts-expect-error: an array is no text, and the other key doesn't exist
  expect([t('General.NavOptions'), t('Nowhere.At.All')]).toEqual(['General.NavOptions', 'Nowhere.At.All'])
})

// Only a value that reads exactly '1' takes the singular, so the number and the string agree,
// while 0 and 21 take the plural.
it.each([
  [1, '1 minute ago'],
  ['1', '1 minute ago'],
  [0, '0 minutes ago'],
  [21, '21 minutes ago'],
])('fits the English word to %j', async (Time, text) => {
  await switchLanguage('en')
  expect(t('General.MinutesAgo', { Time })).toBe(text)
})

it("adds a feature's texts to the shared ones, also within one section", () => {
  // Both this feature and the shared texts have a `General` section. The lookup tries the
  // feature's first and falls through to the shared one for a key it lacks.
  const feature = defineTexts({ Bill: { Tabs: ['未繳', '已繳'] } }, { General: { Pay: '繳費' } })
  expect([feature.t('General.Pay'), feature.t('General.Ok')]).toEqual(['繳費', '確定'])
  expect([feature.t('Bill.Tabs[1]'), feature.tList('Bill.Tabs')]).toEqual(['已繳', ['未繳', '已繳']])
  // @ts-expect-error: a mistyped key
  expect(feature.t('General.Pai')).toBe('General.Pai')
  // @ts-expect-error: a text is no array
  expect(feature.tList('General.Pay')).toEqual([])
  // @ts-expect-error: another feature's key
  expect(t('General.Pay')).toBe('General.Pay')
})

it("finds a feature's English texts", async () => {
  const feature = defineTexts({ ChangePassword: { OldPassword: '舊密碼' } })
  // From here on the loaded English files replace the Chinese texts passed to `defineTexts`, so
  // the key must exist in one of them.
  await switchLanguage('en')
  expect(feature.t('ChangePassword.OldPassword')).toMatch(/password/i)
})

it('switches at once and for later starts; anything foreign in storage means Chinese', async () => {
  const text = mount({ render: () => t('General.Ok') })
  await switchLanguage('en')
  expect([text.text(), document.documentElement.lang]).toEqual(['OK', 'en'])
  // Written past `switchLanguage`, as if left over from elsewhere; `startLanguage` finds no such
  // language and takes Chinese.
  localStorage.setItem('language', 'klingon')
  await startLanguage()
  expect([text.text(), language.value]).toEqual(['確定', 'zhTW'])
})

it('shows the language that was chosen last, however long the other one takes to load', async () => {
  // English is requested first but has to load. When it arrives, Chinese is already the wanted
  // language, so the late result is dropped.
  await Promise.all([switchLanguage('en'), switchLanguage('zhTW')])
  expect([t('General.Ok'), language.value]).toEqual(['確定', 'zhTW'])
})

it('puts slots in the place of placeholders', () => {
  // Without values, `t` leaves `{Time}` in the text, which is what `RichText` needs to find the
  // place for the slot.
  const text = mount(RichText, { props: { text: t('General.DaysAgo'), tag: 'p' }, slots: { Time: '<b>3</b>' } })
  expect(text.html()).toBe('<p><b>3</b>天前</p>')
})
