import type { Ad } from '@/backend/store/advertising'

const sortOf = (ad: Ad) => ad.Additional?.DynamicData?.Sort ?? 0

/** Ads with a position come first, in that order; the others follow in random order. */
export function orderAds(ads: readonly Ad[], random: () => number) {
  const placed = ads.filter(sortOf).sort((a, b) => sortOf(a) - sortOf(b))
  const others = ads.filter((ad) => !sortOf(ad)).map((ad) => ({ ad, lot: random() }))
  return [...placed, ...others.sort((a, b) => a.lot - b.lot).map(({ ad }) => ad)]
}
