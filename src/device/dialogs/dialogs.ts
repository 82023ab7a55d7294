import { t } from '@/i18n/messages'
import { element } from './element'
import { ask, buttonBar } from './modal'

// Phones get these dialogs too: a native one would lie above the notice of an alarm.

/** Messages longer than this are shown in a sheet instead of a dialog. */
const longText = 160

const lookFor = (text: string) => (text.length > longText ? 'sheet' : 'dialog')

/** Also resolves after a sign-out: pages use `alertAndWait`, which can tell. */
export const deviceAlert = ({
  title,
  message,
  button,
}: Record<'title' | 'message' | 'button', string>): Promise<void> =>
  ask<undefined>({
    look: lookFor(message),
    title,
    message,
    dismissed: undefined,
    staysOpen: true,
    draw: (answer) => [buttonBar({ text: button, onTap: () => answer(undefined) })],
  })

interface ClosedBy {
  staysOpen?: boolean
  signal?: AbortSignal
}

/** 1 = ok, 2 = cancel, 0 = closed without a button, null = closed by the app. */
export const deviceConfirm = ({
  title,
  message,
  ok,
  cancel,
  isDestructive,
  ...options
}: Record<'title' | 'message' | 'ok' | 'cancel', string> & ClosedBy & { isDestructive?: boolean }) =>
  ask<number | null>({
    look: lookFor(message),
    title,
    message,
    dismissed: 0,
    left: null,
    ...options,
    draw: (answer) => [
      buttonBar({ text: cancel, onTap: () => answer(2) }, { text: ok, onTap: () => answer(1), isDestructive }),
    ],
  })

/** A dialog whose last button is the primary one. Resolves to the chosen button's text, or null when dismissed. */
export const showChoices = (content: { title: string; message: string; buttons: string[]; signal?: AbortSignal }) =>
  ask<string | null>({
    look: content.buttons.length > 2 ? 'sheet' : lookFor(content.message),
    title: content.title,
    message: content.message,
    signal: content.signal,
    dismissed: null,
    draw: (answer) => [buttonBar(...content.buttons.map((text) => ({ text, onTap: () => answer(text) })))],
  })

type PromptAnswer = { outcome: 'ok'; text: string } | { outcome: 'cancelled' }

export const showPrompt = (content: {
  title: string
  message: string
  placeholder?: string
  value?: string
  ok: string
  cancel?: string
}) =>
  ask<PromptAnswer>({
    look: 'dialog',
    title: content.title,
    message: content.message,
    dismissed: { outcome: 'cancelled' },
    draw(answer) {
      const field = element('input', {
        'aria-label': content.message || content.title,
        autofocus: '',
        autocomplete: 'off',
        enterkeyhint: 'done',
        placeholder: content.placeholder ?? '',
      })
      field.value = content.value ?? '' // with the attribute, the cursor would be before the text
      const accept = () => answer({ outcome: 'ok', text: field.value.trim() })
      field.addEventListener('keydown', (event) => {
        if (event.key !== 'Enter' || event.isComposing) return
        event.preventDefault() // it would press the button that has opened the dialog, as that gets the focus back
        accept()
      })
      return [
        field,
        buttonBar(
          { text: content.cancel ?? t('General.Cancel'), onTap: () => answer({ outcome: 'cancelled' }) },
          { text: content.ok, onTap: accept },
        ),
      ]
    },
  })
