/** A city of the country with its districts. */
export interface City {
  city: string
  area: { area: string; Zip5: string }[]
}

/** A city in which services are offered. */
export interface ServiceCity {
  region_id: number
  region_name: string
}

export interface ServiceArea extends ServiceCity {
  region_post: string
}
