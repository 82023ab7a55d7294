import { registerPlugin } from '@capacitor/core'
import type { ConfirmResult, DialogPlugin, PromptResult } from '@capacitor/dialog'
import { t } from '@/i18n/messages'
import { ignoreTaps } from '@/ui/ignoreTaps'
import { element } from './element'
import { ask, buttonBar } from './modal'

interface Dialogs extends DialogPlugin {
  /** Only the web dialog can tell the cancel button from a dismissal. Native ones always stay open. */
  confirm(
    options: Parameters<DialogPlugin['confirm']>[0] & { staysOpen?: boolean },
  ): Promise<ConfirmResult & { dismissed?: boolean }>
}

/** Messages longer than this are shown in a sheet instead of a dialog. */
const longText = 160

const lookFor = (text: string) => (text.length > longText ? 'sheet' : 'dialog')

const ownDialogs: Dialogs = {
  alert: async (options) => {
    await ask({
      look: lookFor(options.message),
      title: options.title ?? '',
      message: options.message,
      dismissed: null,
      staysOpen: true,
      draw: (answer) => [buttonBar({ text: options.buttonTitle ?? '', onTap: () => answer(null) })],
    })
  },

  confirm: (options) =>
    ask<ConfirmResult & { dismissed?: boolean }>({
      look: lookFor(options.message),
      title: options.title ?? '',
      message: options.message,
      dismissed: { value: false, dismissed: true },
      staysOpen: options.staysOpen,
      draw: (answer) => [
        buttonBar(
          { text: options.cancelButtonTitle ?? '', onTap: () => answer({ value: false }) },
          { text: options.okButtonTitle ?? '', onTap: () => answer({ value: true }) },
        ),
      ],
    }),

  prompt: (options) =>
    ask<PromptResult>({
      look: 'dialog',
      title: options.title ?? '',
      message: options.message,
      dismissed: { value: '', cancelled: true },
      draw(answer) {
        const field = element('input', {
          'aria-label': options.message || (options.title ?? ''),
          autofocus: '',
          autocomplete: 'off',
          enterkeyhint: 'done',
          placeholder: options.inputPlaceholder ?? '',
          value: options.inputText ?? '',
        })
        const accept = () => answer({ value: field.value.trim(), cancelled: false })
        field.addEventListener('keydown', (event) => {
          if (event.key === 'Enter' && !event.isComposing) accept()
        })
        return [
          field,
          buttonBar(
            { text: options.cancelButtonTitle ?? '', onTap: () => answer({ value: '', cancelled: true }) },
            { text: options.okButtonTitle ?? '', onTap: accept },
          ),
        ]
      },
    }),
}

const Dialog = registerPlugin<Dialogs>('Dialog', { web: ownDialogs })

/** For native dialogs, which open late: ignores a second tap before one is shown, and after it has closed. */
export async function withoutSecondTap<Answer>(dialog: Promise<Answer>) {
  ignoreTaps()
  try {
    return await dialog
  } finally {
    ignoreTaps()
  }
}

/** Also resolves after a sign-out: pages use `alertAndWait`, which can tell. */
export const deviceAlert = (content: { title: string; message: string; button: string }): Promise<void> =>
  withoutSecondTap(Dialog.alert({ title: content.title, message: content.message, buttonTitle: content.button }))

/** 1 = ok, 2 = cancel, 0 = closed without a button. */
export async function deviceConfirm(content: {
  title: string
  message: string
  ok: string
  cancel: string
  staysOpen?: boolean
}): Promise<number> {
  const { value, dismissed } = await withoutSecondTap(
    Dialog.confirm({
      title: content.title,
      message: content.message,
      okButtonTitle: content.ok,
      cancelButtonTitle: content.cancel,
      staysOpen: content.staysOpen,
    }),
  )
  if (dismissed) return 0
  return value ? 1 : 2
}

/** A dialog whose last button is the primary one. Resolves to the chosen button's text, or null when dismissed. */
export const showChoices = (content: { title: string; message: string; buttons: string[] }) =>
  ask<string | null>({
    look: content.buttons.length > 2 ? 'sheet' : lookFor(content.message),
    title: content.title,
    message: content.message,
    dismissed: null,
    draw: (answer) => [buttonBar(...content.buttons.map((text) => ({ text, onTap: () => answer(text) })))],
  })

type PromptAnswer = { outcome: 'ok'; text: string } | { outcome: 'cancelled' }

export async function showPrompt(content: {
  title: string
  message: string
  placeholder?: string
  value?: string
  ok: string
  cancel?: string
}): Promise<PromptAnswer> {
  const { value, cancelled } = await withoutSecondTap(
    Dialog.prompt({
      title: content.title,
      message: content.message,
      inputPlaceholder: content.placeholder,
      inputText: content.value,
      okButtonTitle: content.ok,
      cancelButtonTitle: content.cancel ?? t('General.Cancel'),
    }),
  )
  return cancelled ? { outcome: 'cancelled' } : { outcome: 'ok', text: value }
}
