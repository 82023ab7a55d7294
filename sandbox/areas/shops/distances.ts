export interface Place {
  latitude: number
  longitude: number
}

/** 晴川苑, around which the sample stores lie. */
const centre: Place = { latitude: 25.0238, longitude: 121.4683 }

/** A place so many metres north and east of 晴川苑. */
export const placeAt = ([north, east]: readonly [north: number, east: number]): Place => ({
  latitude: Number((centre.latitude + north / 110_800).toFixed(6)),
  longitude: Number((centre.longitude + east / 100_900).toFixed(6)),
})

/** In metres, on a plane: exact enough within a city. */
export const metresBetween = (a: Place, b: Place) =>
  Math.hypot((a.latitude - b.latitude) * 110_800, (a.longitude - b.longitude) * 100_900)
