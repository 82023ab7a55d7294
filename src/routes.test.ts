/*
 * Checks the combined route list against the path table, because the first matching path wins and
 * a misplaced one would hide another.
 */
import { expect, it } from 'vitest'
import { pagePaths } from './base/pagePaths'
import { appRoutes } from './routes'

it('finds the routes of every feature, each once, in the order of the path table', () => {
  const names = appRoutes.map(({ name }) => name)
  expect(names).toEqual(expect.arrayContaining(['index', 'memberLogin', 'changePassword', 'memberUpgradeLinkPhone']))
  expect(names).toEqual(Object.keys(pagePaths).filter((name) => names.some((found) => found === name)))
})

/**
 * For "/a/:id?" this gives "^/a(?:/[^/]+)?/?$": an optional parameter takes its slash with it.
 */
const patternOf = (path: string) =>
  new RegExp(`^${path.replace(/\/$/, '').replace(/\/:\w+(\??)/g, '(?:/[^/]+)$1')}/?$`, 'i')

it('has no path that an earlier one would match first', () => {
  const pages = Object.entries(pagePaths)
  const hidden = pages.filter(([name, path]) => {
    // Tries "/a/:id?" both as "/a/7" and as "/a".
    const samples = [path, path.replace(/\/:\w+\?/g, '')].map((sample) => sample.replace(/:\w+\??/g, '7'))
    return samples.some((sample) => pages.find(([, other]) => patternOf(other).test(sample))?.[0] !== name)
  })
  expect(hidden).toEqual([])
})
