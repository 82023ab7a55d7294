/*
 * Tests how dialogs, the spinner and the back key work together. Most tests open a question
 * without awaiting it, close it with a button, the back key or a call from the app, and then check
 * the answer. The stack of open dialogs is shared by all tests, so each has to close what it
 * opens.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { deviceAlert, deviceConfirm, showPrompt } from './dialogs'
import { leaveQuestions, putDialogsAside } from './modal'
import { onBackKey } from '../lifeCycle'
import { hideSpinner, showSpinner } from './spinner'

const pressBack = () => window.dispatchEvent(new PopStateEvent('popstate'))
const openDialogs = () => [...document.querySelectorAll('dialog[open]')]
const tap = (text: string) =>
  [...document.querySelectorAll<HTMLElement>('dialog[open] button')].find((each) => each.textContent === text)?.click()

const question = (title: string) => deviceConfirm({ title, message: '', ok: 'Yes', cancel: 'No' })
/**
 * Retries until the number fits, as some dialogs open or close with a delay.
 */
const shown = (count: number) => vi.waitFor(() => expect(openDialogs()).toHaveLength(count))

/**
 * Stands for the app's own handling of the back key. It stays registered for the whole file, and a
 * call means that nothing above the page took the key.
 */
const appHandler = vi.fn()
onBackKey(appHandler)

afterEach(() => {
  appHandler.mockClear()
})

it.each([
  ['ok', 1, () => tap('Yes')],
  ['cancel', 2, () => tap('No')],
  ['the back key', 0, pressBack],
])('answers a confirm closed with %s by %i', async (_, answer, close) => {
  const answered = question('Leave?')
  await shown(1)
  close()
  expect(await answered).toBe(answer)
  // The element stays in the DOM for 300 ms to fade out, but loses `open` at once.
  expect(openDialogs()).toHaveLength(0)
})

it('gives the back key to what lies on top, and to the app when nothing does', async () => {
  const first = question('first')
  await shown(1)
  const second = question('second')
  await shown(2)
  showSpinner()
  await shown(3)

  // The spinner takes the key without closing, and doesn't pass it on to the question below.
  pressBack()
  expect(openDialogs()).toHaveLength(3)
  hideSpinner()
  await shown(2)
  pressBack()
  expect(await second).toBe(0)
  expect(openDialogs()).toHaveLength(1)
  pressBack()
  expect(await first).toBe(0)
  expect(appHandler).not.toHaveBeenCalled()
  pressBack()
  expect(appHandler).toHaveBeenCalledOnce()
})

it('goes on with the spinner when one wait follows another, and fades it in after a pause', async () => {
  vi.useFakeTimers()
  const times = []
  // The long first pause makes any earlier spinner too old to continue. With no pause, the second
  // one goes on at the 400 ms that the first has lasted; after a second, the third starts from 0
  // again.
  for (const pause of [60_000, 0, 1000]) {
    await vi.advanceTimersByTimeAsync(pause)
    showSpinner()
    await vi.advanceTimersByTimeAsync(400)
    times.push(document.querySelector<HTMLElement>('dialog[open]')?.style.getPropertyValue('--waited'))
    hideSpinner()
  }
  vi.useRealTimers()
  expect(times).toEqual(['0ms', '400ms', '0ms'])
})

it('gives nothing the second press of the back key that closes a screen', async () => {
  const screen = document.createElement('div')
  // These classes mark a screen that is still closing. While it is in the document, a press
  // reaches neither the question nor the app.
  screen.className = 'login-screen modal-out'
  document.body.append(screen)
  pressBack()
  const answered = question('Leave?')
  await shown(1)
  pressBack()
  expect(openDialogs()).toHaveLength(1)
  expect(appHandler).not.toHaveBeenCalled()
  screen.remove()
  pressBack()
  expect(await answered).toBe(0)
})

it('leaves an alert open when the app closes the questions, since it has to be read', async () => {
  const alert = deviceAlert({ title: 'Lost', message: 'Look at your bill', button: 'OK' })
  const answered = question('Leave?')
  await shown(2)
  leaveQuestions()
  // Null is the answer when the app closes a question; the back key would give 0.
  expect(await answered).toBeNull()
  await shown(1)
  tap('OK')
  await alert
})

it('keeps a question that a web page has come below, although the browser tells late that it was closed', async () => {
  const answered = question('Leave?')
  await shown(1)
  const showAgain = putDialogsAside()
  await shown(0)
  showAgain()
  await shown(1)
  // By now the dialog is open again, so its `close` listener has to ignore this event. Otherwise
  // it would dismiss the question with 0.
  openDialogs()[0]?.dispatchEvent(new Event('close'))
  expect(openDialogs()).toHaveLength(1)
  tap('Yes')
  expect(await answered).toBe(1)
})

it('tells an empty text from a cancelled prompt', async () => {
  const content = { title: 'Name', message: '', value: 'Lin', ok: 'Save', cancel: 'Cancel' }
  const saved = showPrompt(content)
  await shown(1)
  const field = document.querySelector<HTMLInputElement>('dialog[open] input')
  expect(field?.value).toBe('Lin')
  // The text is trimmed, so a single space is saved as an empty text, still with the outcome "ok".
  if (field) field.value = ' '
  tap('Save')
  expect(await saved).toEqual({ outcome: 'ok', text: '' })

  const cancelled = showPrompt(content)
  await shown(1)
  tap('Cancel')
  expect(await cancelled).toEqual({ outcome: 'cancelled' })
})
