/*
 * Checks which hrefs are completed into full links and which give undefined.
 */
import { expect, it } from 'vitest'
import { completeLink } from './completeLink'

it.each([
  ['http://example.tw/a', 'http://example.tw/a'],
  ['tel:0227900061', 'tel:0227900061'],
  ['#notes', '#notes'],
  [' www.example.tw ', 'https://www.example.tw'],
  ['example.com.tw/form.pdf?at=9:00', 'https://example.com.tw/form.pdf?at=9:00'],
  ['//example.tw/a', 'https://example.tw/a'],
  ['office@example.tw', 'mailto:office@example.tw'],
])('makes "%s" the link %s', (href, link) => expect(completeLink(href)).toBe(link))

// `form.pdf` matches the host pattern too, and only its file ending rules it out; the host in
// `//localhost/a` has no dot.
it.each(['', '/', '/_capacitor_file_/a', '../a', '?a=1', 'form.pdf', 'news/1', '//localhost/a', 'bank.tw@evil.tw/a'])(
  'gives no link for "%s"',
  (href) => expect(completeLink(href)).toBeUndefined(),
)
