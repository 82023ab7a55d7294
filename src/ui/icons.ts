/*
 * Maps icon names to Vue components, so that code can ask for an icon by a plain string. The
 * outlined icons and some filled ones come from the Tabler set; three filled ones are drawn here
 * from a single path each. The object of names is the one source: the type of valid names is
 * derived from its keys, and the exported lookup is the same object under a wider type.
 */
import { h, type Component, type FunctionalComponent, type SVGAttributes } from 'vue'
import AlertCircle from '~icons/tabler/alert-circle'
import AlertCircleFilled from '~icons/tabler/alert-circle-filled'
import ArrowLeft from '~icons/tabler/arrow-left'
import Backspace from '~icons/tabler/backspace'
import BuildingCommunity from '~icons/tabler/building-community'
import Camera from '~icons/tabler/camera'
import Check from '~icons/tabler/check'
import ChevronDown from '~icons/tabler/chevron-down'
import ChevronRight from '~icons/tabler/chevron-right'
import Compass from '~icons/tabler/compass'
import Gift from '~icons/tabler/gift'
import Heart from '~icons/tabler/heart'
import Home from '~icons/tabler/home'
import HomeFilled from '~icons/tabler/home-filled'
import InfoCircle from '~icons/tabler/info-circle'
import Lock from '~icons/tabler/lock'
import Messages from '~icons/tabler/messages'
import Package from '~icons/tabler/package'
import Plus from '~icons/tabler/plus'
import Receipt from '~icons/tabler/receipt'
import Speakerphone from '~icons/tabler/speakerphone'
import Ticket from '~icons/tabler/ticket'
import Tool from '~icons/tabler/tool'
import Train from '~icons/tabler/train'
import User from '~icons/tabler/user'
import UserCheck from '~icons/tabler/user-check'
import UserFilled from '~icons/tabler/user-filled'
import Wallet from '~icons/tabler/wallet'
import X from '~icons/tabler/x'

/**
 * Makes a component that draws one path in a 24 by 24 box. It is 1em in size and takes the text
 * colour, so font size and colour style it. With the even-odd rule, a shape inside another becomes
 * a hole. The function declares no props, so Vue passes only class, style and listeners on to the
 * svg.
 */
const filled = (path: string) => () =>
  h('svg', { viewBox: '0 0 24 24', width: '1em', height: '1em' }, [
    h('path', { fill: 'currentColor', 'fill-rule': 'evenodd', d: path }),
  ])

/**
 * The four small circles lie inside the taller building, so they are cut out as windows.
 */
const CommunityFilled = filled(
  'M9 2h10a2 2 0 0 1 2 2v17a1 1 0 0 1-1 1h-5.3v-8.6a1 1 0 0 0-.3-.7L8.7 7H7V4a2 2 0 0 1 2-2zM12 6a1 1 0 1 0 2 0a1 1 0 1 0-2 0zM16 6a1 1 0 1 0 2 0a1 1 0 1 0-2 0zM16 10.5a1 1 0 1 0 2 0a1 1 0 1 0-2 0zM16 15a1 1 0 1 0 2 0a1 1 0 1 0-2 0zM7.3 8.3a1 1 0 0 1 1.4 0l4.3 4.3a1 1 0 0 1 .3.7V21a1 1 0 0 1-1 1H9.8v-4a1.8 1.8 0 0 0-3.6 0v4H3a1 1 0 0 1-1-1v-7.7a1 1 0 0 1 .3-.7z',
)
/**
 * The bar near the top is a hole. The clasp at the right lies in a notch of the body with a gap of
 * 1.5 units around it, so it stays a separate shape.
 */
const WalletFilled = filled(
  'M6 3h10a2 2 0 0 1 2 2v2a2 2 0 0 1 2 2v1.5h-4a3.5 3.5 0 0 0 0 7h4V19a2 2 0 0 1-2 2H6a3 3 0 0 1-3-3V6a3 3 0 0 1 3-3zM6 5a1 1 0 0 0 0 2h10V5zM16 12h4.5a.5.5 0 0 1 .5.5v3a.5.5 0 0 1-.5.5H16a2 2 0 0 1 0-4z',
)
const ToolFilled = filled(
  'M6.5 2.6L10.9 7v3.9H7L2.6 6.5a6.9 6.9 0 0 0 8.8 8.8l5.8 5.8a2.8 2.8 0 0 0 3.9-3.9l-5.8-5.8a6.9 6.9 0 0 0-8.8-8.8z',
)

/** These icons ship in the first script. Add only what the app frame shows; a page imports its own. */
const named = {
  'icon-nav-home': Home,
  'icon-nav-home-filled': HomeFilled,
  'icon-nav-service': Tool,
  'icon-nav-service-filled': ToolFilled,
  'icon-community': BuildingCommunity,
  'icon-community-filled': CommunityFilled,
  'icon-wallet': Wallet,
  'icon-wallet-filled': WalletFilled,
  'icon-user': User,
  'icon-user-filled': UserFilled,
  'icon-arrow-left-new': ArrowLeft,
  'icon-exclamation-mark-circle': AlertCircle,
  'alert-circle-filled': AlertCircleFilled,
  backspace: Backspace,
  camera: Camera,
  check: Check,
  'chevron-down': ChevronDown,
  'chevron-right': ChevronRight,
  compass: Compass,
  gift: Gift,
  heart: Heart,
  'info-circle': InfoCircle,
  lock: Lock,
  messages: Messages,
  package: Package,
  plus: Plus,
  receipt: Receipt,
  speakerphone: Speakerphone,
  ticket: Ticket,
  train: Train,
  'user-check': UserCheck,
  x: X,
}

/**
 * An entry added above is a valid name at once, and removing one makes its uses type errors.
 */
export type IconName = keyof typeof named

/** A name from the list above, or a component that the page imports: `import Bolt from '~icons/tabler/bolt'`. */
export type Icon = IconName | FunctionalComponent<SVGAttributes>

/**
 * One common type for imported and drawn icons, whichever name is looked up.
 */
export const icons: Record<IconName, Component> = named
