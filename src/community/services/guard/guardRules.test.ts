/*
 * Checks the rules that the guard pages rest on: which mode a tapped switch asks for, which mode
 * values are refused, how open alarms set the warning status, and how a reporter is named.
 */
import { expect, it, vi } from 'vitest'
import { tabletGuardStatus } from '@/backend/endpoints/households'
import { responseWith } from '@/backend/fakeBackEnd'
import { getReporter, warningStatus } from './alarms'
import { changeText, modeChange, readGuardMode } from './modes'

vi.mock('@/backend/endpoints/households')

it.each([
  [0, 2, 2, '要啟用「外出模式」嗎？', '按下確定後，系統將立即啟用保全'],
  [1, 1, 0, '確定解除「居家模式」嗎？', '點確定後保全模式將會解除'],
  [1, 3, 3, '要切換成「就寢模式」嗎？', '按下確定後，系統將停用「居家模式」，並啟用「就寢模式」'],
] as const)('in mode %d, the switch of mode %d asks for mode %d', (active, tapped, mode, confirmTitle, confirmText) => {
  expect(modeChange(active, tapped)).toEqual({ mode, confirmTitle, confirmText })
})

// The text '1' fails although 1 is a valid mode, as modes are compared without conversion.
it.each([null, undefined, '1', 4])('treats the mode %s as a failed read', async (Mode) => {
  vi.mocked(tabletGuardStatus).mockResolvedValue(responseWith({ Mode }) as never)
  await expect(readGuardMode({ comId: '1', tabletId: 2, tabletNote: '', name: '' })).rejects.toThrow('unknown')
  expect(changeText(Mode)).toBe('')
})

// Closed alarms don't count, whatever their level, and the worst open one decides: 3 and 4
// together give "l4".
it.each([
  [[], [4], 'safe'],
  [[2], [], 'safe'],
  [[3], [4], 'l3'],
  [[3, 4], [], 'l4'],
])('open alarms %j and closed ones %j give "%s"', (open, closed, status) => {
  const alarms = (levels: number[], IsNormal: boolean) => levels.map((TagLevel) => ({ TagLevel, IsNormal }))
  expect(warningStatus([...alarms(open, false), ...alarms(closed, true)])).toBe(status)
})

it.each([
  [2, '王大明', '管理員 - 王大明'],
  [2, '', '-'],
  [1, 'iPhone14,5', 'iPhone 13'],
])('names the reporter of type %d "%s"', (ReporterType, Reporter, text) => {
  expect(getReporter({ ReporterType, Reporter })).toBe(text)
})
