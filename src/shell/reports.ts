import { $firebaseLogEventWithParams } from '@/base/analytics'

type Report = (name: string, parameters: Record<string, string | number>) => unknown

const sinks: Report[] = [$firebaseLogEventWithParams]

/** A service that also wants the business events adds itself when it is ready. */
export const addReportSink = (sink: Report) => void sinks.push(sink)

/** Tells every service about a gift, a payment, an order. Nobody waits for them, and none can stop the others. */
export const reportAll: Report = (name, parameters) =>
  sinks.forEach(
    (sink) =>
      void Promise.resolve()
        .then(() => sink(name, parameters))
        .catch(() => undefined),
  )
