import { $firebaseLogEventWithParams } from '@/base/analytics'

type Report = (name: string, parameters: Record<string, string | number>) => unknown

const sinks: Report[] = [$firebaseLogEventWithParams]

/** Registers another analytics service for business events. */
export const addReportSink = (sink: Report) => void sinks.push(sink)

/** Sends a business event (a gift, a payment, an order) to every analytics service. Fire and forget. */
export const reportAll: Report = (name, parameters) =>
  sinks.forEach(
    (sink) =>
      void Promise.resolve()
        .then(() => sink(name, parameters))
        .catch(() => undefined),
  )
