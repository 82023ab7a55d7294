import { ref, type Ref } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { listOf } from '@/base/data'
import { orderSerialNumber, orderSerialNumbers } from '@/backend/endpoints/orders'
import { requireSuccess } from '@/backend/http'
import { copyText } from '@/device/clipboard'
import { $showToast } from '@/shell/dialogs/dialogs'
import type { CodeState } from '../importantMessage'
import { t } from './texts'

interface Code {
  SerialNumberId: number
  MaskedSerialNumber: string
  /** The name of the order line that it belongs to. */
  OrderDetailPriceName: string
  /** Empty until the member reveals it. */
  SerialNumber: string
}

/** The serial numbers of an order. They come masked, and are revealed one by one. */
export function useSerialNumbers(orderSn: string, state: Ref<CodeState>) {
  const codeData = ref<Code[]>([])
  const revealing = new Set<Code>()

  async function load() {
    const data = await orderSerialNumbers({ orderSn })
      .then(requireSuccess)
      .catch(() => null)
    codeData.value = listOf(data?.OrderDetails).flatMap(({ OrderDetailPriceName, SerialNumbers }) =>
      listOf(SerialNumbers).map((code) => ({ ...code, OrderDetailPriceName, SerialNumber: '' })),
    )
    state.value = {
      hasSerialNumberDispatched: Boolean(data?.HasDispatched),
      needSerialNumberArea: Boolean(data?.NeedSerialNumberArea),
    }
  }

  /** A failure leaves the code masked, so that it can be tried again. */
  async function reveal(code: Code) {
    if (revealing.has(code)) return
    revealing.add(code)
    const answer = await orderSerialNumber({ orderSn, serialNumberId: code.SerialNumberId })
      .then(requireSuccess)
      .catch(() => null)
    revealing.delete(code)
    if (!answer?.SerialNumber) return
    code.SerialNumber = answer.SerialNumber
    void $firebaseLogEvent('訂單詳情頁', 'button_顯示序號')
  }

  async function copy({ SerialNumber }: Code) {
    if (!(await copyText(SerialNumber))) return $showToast(t('ServiceOrderDetail.CodeCopyError'))
    $showToast(t('ServiceOrderDetail.CodeCopySuccess'))
    void $firebaseLogEvent('訂單詳情頁', 'button_複製序號')
  }

  const onCodeItemClick = (code: Code) => (code.SerialNumber ? copy(code) : reveal(code))

  return { codeData, load, onCodeItemClick }
}
