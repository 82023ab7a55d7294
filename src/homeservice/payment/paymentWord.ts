import { tList } from './texts'
import zhTW from './zhTW.json'

/** A way of paying or a payment status, which servers name in Chinese. A name that the app doesn't know stays. */
export function paymentWord(name: string) {
  const index = zhTW.PaymentWords.Known.indexOf(name)
  return tList('PaymentWords.Known')[index] ?? name
}
