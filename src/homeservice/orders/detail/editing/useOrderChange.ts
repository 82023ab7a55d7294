import { watch, type Ref } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { $alert, $showToast } from '@/shell/dialogs/dialogs'
import { reloadToCheck } from '@/shell/dialogs/lostResponse'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { useAction, type ErrorHandlers } from '@/shell/page/useAction'
import { useOrder, type OrderPage } from '../useOrderDetail'
import { t } from './texts'

/** Shows the changed order, and then confirms the change, which stands even if the order can't be read. */
export async function showChange({ fetchData }: OrderPage) {
  await whileWaiting(fetchData())
  $alert(t('OrderEdit.EditSuccess'))
}

/** Fills an editor with the current values each time it opens. `label` is its Chinese name, for analytics. */
export const onEditorOpened = (opened: Ref<boolean>, label: string, start: () => unknown) =>
  watch(opened, (isOpen) => {
    if (!isOpen) return
    void $firebaseLogEvent('訂單詳情頁', `button_更改_${label}`)
    start()
  })

interface OrderEditor {
  opened: Ref<boolean>
  /** The category of its analytics events. */
  category: string
  /** Sends the change, with a spinner. Resolves to false if the input isn't valid, which keeps the editor open. */
  send: () => Promise<unknown>
  errors?: ErrorHandlers
}

/** Saves what an editor of the order's page has changed. A refusal keeps the editor open with its input. */
export function useOrderChange({ opened, category, send, errors }: OrderEditor) {
  const page = useOrder()

  const { run: submit } = useAction(
    async () => {
      void $firebaseLogEvent(category, 'button_確定')
      if ((await send()) === false) return undefined
      return () => {
        opened.value = false
        return showChange(page)
      }
    },
    {
      errors: {
        unknown() {
          opened.value = false
          return reloadToCheck(t('OrderEdit.Unconfirmed'))
        },
        default: () => $showToast(t('OrderEdit.EditFailed')),
        ...errors,
      },
    },
  )

  function backPage() {
    void $firebaseLogEvent(category, 'button_返回')
    opened.value = false
  }

  return { submit, backPage }
}
