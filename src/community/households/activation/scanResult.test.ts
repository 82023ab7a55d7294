/*
 * Runs `classifyScan` over a table of texts and compares each whole result.
 */
import { expect, it } from 'vitest'
import { classifyScan } from './scanResult'

const launch = 'https://example.com/launchApp.html?page=EVCharging&param='

// Both padded rows have 172 characters, but `httpxxx…` lacks the colon of a scheme and stays an
// open code, while the URL is a link.
it.each([
  [`${launch}site:4;connectorSn:A1:B`, { kind: 'charger', connectorSn: 'A1' }],
  [`${launch}connectorSn%3AC7`, { kind: 'charger', connectorSn: 'C7' }],
  [`${launch}connectorSn:`, { kind: 'link' }],
  ['see http somewhere', { kind: 'link' }],
  ['http'.padEnd(172, 'x'), { kind: 'openCode' }],
  ['https://a.example/'.padEnd(172, 'x'), { kind: 'link' }],
  ['x'.repeat(42), { kind: 'oldApp' }],
  ['x'.repeat(16), { kind: 'deviceCode' }],
  ['x'.repeat(171), { kind: 'unknown' }],
])('classifies %s', (text, result) => expect(classifyScan(text)).toEqual(result))
