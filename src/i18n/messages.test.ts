import { mount } from '@vue/test-utils'
import { afterEach, expect, it } from 'vitest'
import type { Entry } from './assemble'
import en from './en'
import { language, startLanguage, switchLanguage, t, tList } from './messages'
import { RichText } from './RichText'
import zhTW from './zhTW'

afterEach(() => switchLanguage('zhTW'))

const paths = (entry: Entry, path = ''): [string, string][] =>
  typeof entry === 'string'
    ? [[path, (entry.match(/{[^{}]+}/g) ?? []).sort().join()]]
    : Object.entries(entry).flatMap(([name, inner]) => paths(inner, `${path}.${name}`))

it('has the same keys and placeholders in both languages', () => {
  expect(paths(en)).toEqual(paths(zhTW))
})

const sources = import.meta.glob<string>('../**/*.{ts,vue}', { query: '?raw', import: 'default', eager: true })

it('has every text that the code asks for', () => {
  const asked = Object.values(sources).flatMap((source) =>
    [...source.matchAll(/\b(?:t|tList)\('([A-Z][\w.-]*)/g)].map(([, path = '']) => path),
  )
  const known = paths(zhTW).map(([path]) => path.slice(1))
  expect(asked.length).toBeGreaterThan(20)
  expect(asked.filter((path) => !known.some((key) => key === path || key.startsWith(`${path}.`)))).toEqual([])
})

it('looks texts up by path, element and placeholder', () => {
  expect(t('General.MinutesAgo', { Time: 5 })).toBe('5分鐘前')
  expect(t('General.NavOptions[2]')).toBe('快捷')
  expect(tList('General.NavOptions')).toHaveLength(6)
  expect([t('General.NavOptions'), t('Nowhere.At.All')]).toEqual(['General.NavOptions', 'Nowhere.At.All'])
})

it('switches at once and for later starts; anything foreign in storage means Chinese', async () => {
  const text = mount({ render: () => t('General.Ok') })
  await switchLanguage('en')
  expect([text.text(), document.documentElement.lang]).toEqual(['OK', 'en'])
  localStorage.setItem('language', 'klingon')
  await startLanguage()
  expect([text.text(), language.value]).toEqual(['確定', 'zhTW'])
})

it('shows the language that was chosen last, however long the other one takes to load', async () => {
  await Promise.all([switchLanguage('en'), switchLanguage('zhTW')])
  expect([t('General.Ok'), language.value]).toEqual(['確定', 'zhTW'])
})

it('puts slots in the place of placeholders', () => {
  const text = mount(RichText, { props: { path: 'General.DaysAgo', tag: 'p' }, slots: { Time: '<b>3</b>' } })
  expect(text.html()).toBe('<p><b>3</b>天前</p>')
})
