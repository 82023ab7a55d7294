/*
 * Pins down the article rules with tables of cases: the state, the decoding of the content, the
 * codes of links and the link under a tap. The state cases share a current time of 1 June 2026 and
 * a due date in 2027, which a row can override. The tap cases build real elements, and the value
 * of the second input tells which pair was found.
 */
import { expect, it } from 'vitest'
import { articleHtml, articleState, codedLinkAt, resolveLink } from './articleRules'

/**
 * Its presence alone turns an IsCheck of -1 from missing into expired; Enabled plays no part.
 */
const Discussion = { Id: 1, Enabled: false }

it.each([
  [{ IsCheck: 1 }, 'published'],
  [{ IsCheck: 1, DueDate: '' }, 'published'],
  [{ IsCheck: 0, DueDate: '2026-03-01 00:00:00' }, 'expired'],
  [{ IsCheck: -1, Discussion }, 'expired'],
  [{ IsCheck: 0 }, 'removed'],
  [{ IsCheck: -1 }, 'missing'],
])('the article %j is %s', (article, state) =>
  expect(articleState({ DueDate: '2027-01-01 00:00:00', ...article }, new Date(2026, 5).getTime())).toBe(state),
)

// The text 2026 is valid JSON but parses to a number, so it comes back as it was written.
it('decodes only content that is a JSON string', () =>
  expect(['"<p>a</p>"', '<p>a</p>', '2026', null].map(articleHtml)).toEqual(['<p>a</p>', '<p>a</p>', '2026', '']))

// In a plain object the prefix of the last row would find an inherited member. The Map has no such
// entry, so the link stays unresolved.
it.each([
  ['0', '5', { code: '0', params: '5' }],
  ['', 'https://a.example', { code: '6', params: 'https://a.example' }],
  ['', 'serviceCommodityIntro-123-x', { code: '13', params: '123' }],
  ['', 'zoduzavo-2', { code: '21', params: '2' }],
  ['', 'constructor-2', undefined],
])('resolves the link "%s" with "%s"', (code, params, link) => expect(resolveLink({ code, params })).toEqual(link))

const inputs = (params: string) => `<input type="hidden" value="0"><input type="hidden" value="${params}">`
const first = `<span class="unscalableView">${inputs('first')}a</span>`

// In the fifth row the tapped picture is at place 1 among 4 inputs, so its pair starts at index 2.
// In the sixth there are only 2 inputs, and both pictures share them.
it.each([
  [`${first}<span id="tapped" class="unscalableView">${inputs('own')}b</span>`, 'own'],
  [`${first}<a>${inputs('own')}<b><img id="tapped"></b></a>`, 'own'],
  [`${inputs('own')}<img id="tapped" class="unscalableView">`, 'own'],
  [`${first}<img id="tapped" class="unscalableView"><span>${inputs('own')}</span>`, 'own'],
  [`${inputs('first')}<img class="unscalableView">${inputs('own')}<img id="tapped" class="unscalableView">`, 'own'],
  [`${inputs('shared')}<img class="unscalableView"><img id="tapped" class="unscalableView">`, 'shared'],
  [`<span class="unscalableView">${inputs('own')}<img id="tapped"></span>`, undefined],
  [`${first}<a href="https://a.example"><b id="tapped">b</b></a>`, undefined],
  [`${first}<img id="tapped" class="unscalableView">`, undefined],
])('finds the link that was tapped in %s', (html, params) => {
  const tapped = Object.assign(document.createElement('p'), { innerHTML: html }).querySelector('#tapped')
  // If the markup had no tapped element, the result would be null and fail even the rows that
  // expect undefined.
  expect(tapped && codedLinkAt(tapped)?.params).toBe(params)
})
