const inMetres = (metres: number) => `${Math.round(metres)}m`
const inKm = (km: number) => `${km.toFixed(1)}km`

/** For the lists: kilometres only above 1000 m. */
export function distanceText(metres: number | null | undefined) {
  if (typeof metres !== 'number') return '?m'
  return metres > 1000 ? inKm(metres / 1000) : inMetres(metres)
}

export interface Place {
  Latitude: number
  Longitude: number
}

const earthRadiusKm = 6378.137
const radians = (degrees: number) => (degrees * Math.PI) / 180

/** The great-circle distance between two places, for the usage reports: kilometres from exactly 1 km. */
export function getDistance(from: Place, to: Place) {
  const [a, b] = [radians(from.Latitude), radians(to.Latitude)]
  const half = (angle: number) => Math.sin(angle / 2) ** 2
  const chord = half(a - b) + Math.cos(a) * Math.cos(b) * half(radians(from.Longitude - to.Longitude))
  const km = Number((2 * earthRadiusKm * Math.asin(Math.min(Math.sqrt(chord), 1))).toFixed(4))
  return km < 1 ? inMetres(km * 1000) : inKm(km)
}
