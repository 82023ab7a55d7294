import { notPlayed, type Route } from '../../endpoint.ts'

/** EV charging. */
export const services: Route[] = [
  ...notPlayed(
    'CommunityUser',
    `GET /v3.50/EvCharging/Connectors
    GET /v3.50/EvCharging/Connectors/Summary
    GET /EvCharging/Connectors/{connectorSn}/Info
    GET /v3/EvCharging/ConnectorAllowList
    GET /v3/EvCharging/DeviceTabletsPaymentStatus
    GET /EvCharging/Orders
    GET /v3.43/EvCharging/Orders/{orderId}
    GET /EvCharging/Schedules
    GET /EvCharging/Schedules/{scheduleId}`,
  ),
  ...notPlayed(
    'CommunityUserToken',
    `GET /v3.43/EvCharging/Connectors/{connectorSn}/Ready
    POST /EvCharging/Connectors/{connectorSn}/Subscription
    DELETE /EvCharging/Connectors/{connectorSn}/Subscription
    POST /EvCharging/Orders
    POST /EvCharging/Orders/{orderId}/Stop
    GET /EvCharging/Orders/{orderId}/Bill
    POST /EvCharging/Orders/{orderId}/Bill/Pay
    POST /EvCharging/Schedules
    PATCH /EvCharging/Schedules/{scheduleId}`,
  ),
]
