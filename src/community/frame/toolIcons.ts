import AlertTriangle from '~icons/tabler/alert-triangle'
import Archive from '~icons/tabler/archive'
import Barbell from '~icons/tabler/barbell'
import Book from '~icons/tabler/book'
import BuildingStore from '~icons/tabler/building-store'
import Calendar from '~icons/tabler/calendar'
import ChargingPile from '~icons/tabler/charging-pile'
import Checkbox from '~icons/tabler/checkbox'
import Crane from '~icons/tabler/crane'
import DeviceLandlinePhone from '~icons/tabler/device-landline-phone'
import Flame from '~icons/tabler/flame'
import LockSquare from '~icons/tabler/lock-square'
import Mail from '~icons/tabler/mail'
import MessageDots from '~icons/tabler/message-dots'
import Package from '~icons/tabler/package'
import Receipt from '~icons/tabler/receipt'
import ShieldLock from '~icons/tabler/shield-lock'
import Speakerphone from '~icons/tabler/speakerphone'
import TemperatureSun from '~icons/tabler/temperature-sun'
import ToolsKitchen2 from '~icons/tabler/tools-kitchen-2'
import UserCheck from '~icons/tabler/user-check'
import UsersGroup from '~icons/tabler/users-group'

/** The icon for each `iconName` of the tool catalogue. It shows when the server sends no icon address. */
export const toolIcons = {
  builder: Crane,
  'operation-fee': Receipt,
  vote: Checkbox,
  'unit-owner-assembly': UsersGroup,
  ba: AlertTriangle,
  'ev-charging': ChargingPile,
  feedback: MessageDots,
  visitor: UserCheck,
  'smart-locker': LockSquare,
  'security-console': ShieldLock,
  bulletboard: Speakerphone,
  'personal-msg': Mail,
  'temporary-item': Archive,
  package: Package,
  'booking-facilities': Barbell,
  rules: Book,
  schedule: Calendar,
  gas: Flame,
  'nearby-shops': BuildingStore,
  talkie: DeviceLandlinePhone,
  'public-restaurant': ToolsKitchen2,
  'weather-station': TemperatureSun,
}
