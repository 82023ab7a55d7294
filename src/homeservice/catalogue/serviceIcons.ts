/*
 * Resolves icon names to icons, which are either imported Tabler components or plain strings that
 * the Icon type also admits. A name that isn't in the table gets Sparkles, so an unfamiliar name
 * still shows a picture.
 */
import AirConditioning from '~icons/tabler/air-conditioning'
import Car from '~icons/tabler/car'
import Flame from '~icons/tabler/flame'
import Paw from '~icons/tabler/paw'
import Shield from '~icons/tabler/shield-check'
import Shirt from '~icons/tabler/shirt'
import ShoppingBag from '~icons/tabler/shopping-bag'
import Sparkles from '~icons/tabler/sparkles'
import Spray from '~icons/tabler/spray'
import Star from '~icons/tabler/star'
import Truck from '~icons/tabler/truck-delivery'
import type { Icon } from '@/ui/icons'

/**
 * A Map finds only these keys, whereas a plain object would also answer to inherited names such as
 * 'constructor'.
 */
const icons = new Map<string, Icon>([
  ['air-conditioner', AirConditioning],
  ['car', Car],
  ['clean', Spray],
  ['community', 'icon-community'],
  ['delivery', Truck],
  ['fire', Flame],
  ['laundry', Shirt],
  ['pet', Paw],
  ['repair', 'icon-nav-service'],
  ['shield', Shield],
  ['shopping', ShoppingBag],
  ['star', Star],
])

/** The icon that the server names for a tag or a sub-type. */
export const serviceIcon = (name: string) => icons.get(name) ?? Sparkles
