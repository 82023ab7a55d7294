import { computed, effectScope, reactive } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { listOf } from '@/base/data'
import { orderSerialNumber } from '@/backend/endpoints/orders'
import { dataOf } from '@/backend/http'
import { copyText } from '@/device/clipboard'
import { $showToast } from '@/shell/dialogs/dialogs'
import { useAction } from '@/shell/page/useAction'
import type { OrderCodes } from './loadCodes'
import { t } from './texts'

const dispatchedIn = (codes: OrderCodes) =>
  codes && codes !== 'unknown' && codes.HasDispatched && codes.NeedSerialNumberArea ? listOf(codes.OrderDetails) : []

/** The serial numbers of an order. They come masked, and are revealed one by one. */
export function useSerialNumbers(orderSn: string, codes: () => OrderCodes) {
  /** The revealed ones, by their id. */
  const revealed = reactive<Record<number, string>>({})
  const codeData = computed(() =>
    dispatchedIn(codes()).flatMap(({ OrderDetailPriceName, SerialNumbers }) =>
      listOf(SerialNumbers).map((code) => ({
        ...code,
        OrderDetailPriceName, // of the order line that it belongs to
        SerialNumber: revealed[code.SerialNumberId] ?? '',
      })),
    ),
  )

  const useReveal = (serialNumberId: number) =>
    useAction(async () => {
      const { SerialNumber } = dataOf(await orderSerialNumber({ orderSn, serialNumberId }))
      if (!SerialNumber) throw new Error('The answer has no serial number')
      revealed[serialNumberId] = SerialNumber
      void $firebaseLogEvent('訂單詳情頁', 'button_顯示序號')
    })
  /** One for each number, as several may be on their way at once. */
  const reveals: Record<number, ReturnType<typeof useReveal> | undefined> = {}
  const scope = effectScope()
  const reveal = (id: number) => (reveals[id] ??= scope.run(() => useReveal(id)))?.run()

  async function copy(code: string) {
    if (!(await copyText(code))) return $showToast(t('ServiceOrderDetail.CodeCopyError'))
    $showToast(t('ServiceOrderDetail.CodeCopySuccess'))
    void $firebaseLogEvent('訂單詳情頁', 'button_複製序號')
  }

  const onCodeItemClick = ({ SerialNumber, SerialNumberId }: (typeof codeData.value)[number]) =>
    SerialNumber ? copy(SerialNumber) : reveal(SerialNumberId)

  return { codeData, onCodeItemClick }
}
