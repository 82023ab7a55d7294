import { $sleep } from '@/base/data'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'

const patience = 3000

/** Waits with the spinner, and rejects after a few seconds: nobody who leaves has to wait for an offer. */
export const waitBriefly = <T>(answer: Promise<T>) =>
  whileWaiting(
    Promise.race([
      answer,
      $sleep(patience).then((): never => {
        throw new Error('No answer in time')
      }),
    ]),
  )
