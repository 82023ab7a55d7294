/*
 * Reshapes households, communities and phones into the field names of several responses.
 * `withCommunity` pairs households with their communities for most of them, while `communityList`
 * starts from the communities and `profileDevices` from the phones. Nothing is kept between calls,
 * so each result shows the world as it is at that moment.
 */
import type { Community, Household } from './communities.ts'
import { householdsOf, type Device } from './devices.ts'
import { contactFee } from './fees.ts'
import { dateText, type World } from './world.ts'

// The same households in the fields of the endpoints that list them.

const addressOf = ({ city, area, road }: Community) => city + area + road

/**
 * Keeps the order of `households` and gives one pair for each, so a community with two households
 * comes twice. A household whose community isn't in the world is dropped without an error, by way
 * of the empty array that `flatMap` flattens away.
 */
function withCommunity(world: World, households: Household[]) {
  return households.flatMap((household) => {
    const community = world.communities.find(({ id }) => id === household.community)
    return community ? [{ household, community }] : []
  })
}

/**
 * Gives each community once, in the world's order, with the ids of the device's households there.
 * Since the filter demands a household, `tabletList` is never empty.
 */
export const communityList = (world: World, device: Device) => {
  const rows = householdsOf(world, device)
  return world.communities
    .filter(({ id }) => rows.some(({ community }) => community === id))
    .map((community) => ({
      id: community.id,
      community: community.name,
      city: community.city,
      area: community.area,
      default_community: community.id === device.defaultCommunity,
      cityRegionId: community.cityRegionId,
      areaRegionId: community.areaRegionId,
      communityLogoImageUrl: community.picture ? `/hosts/files${community.picture}` : '',
      tabletList: rows.filter((row) => row.community === community.id).map(({ id }) => id),
    }))
}

/**
 * Has a row for each household, so two in one community repeat its fields. Missing flags become
 * false and missing entrances an empty list.
 */
export const communityInfo = (world: World, device: Device) =>
  withCommunity(world, householdsOf(world, device)).map(({ household, community }) => ({
    Id: community.id,
    Community: community.name,
    TabletId: household.id,
    TabletNote: household.note,
    City: community.city,
    Area: community.area,
    Address: community.road,
    PostalCode: community.postalCode,
    HasContactFlag: Boolean(household.mustMeetCourier),
    PayForContactFlag: Boolean(household.hasContactFee),
    ContactFlagPriceOptionList: household.hasContactFee ? [contactFee] : [],
    CommunityAddressList: (community.entrances ?? []).map((Road) => ({
      City: community.city,
      Area: community.area,
      Road,
    })),
  }))

export const householdRows = (world: World, households: Household[]) =>
  withCommunity(world, households).map(({ household, community }) => ({
    id: community.id,
    community: community.name,
    city: community.city,
    tablet_id: household.id,
    tablet_note: household.note,
  }))

const devicesIn = (world: World, household: number) =>
  world.devices.filter(({ households }) => households.includes(household))

/**
 * `mobile_count` adds devices and other phones, so it equals the number of rows that
 * `profileDevices` gives for that household.
 */
export const profileInfo = (world: World, device: Device) => ({
  pinfo: { a_uid: device.member ?? '', a_type: device.loginType },
  plist: withCommunity(world, householdsOf(world, device)).map(({ household, community }) => ({
    com_id: community.id,
    community: community.name,
    address: addressOf(community),
    tel: community.tel,
    latitude: community.latitude,
    longitude: community.longitude,
    tablet_id: household.id,
    tablet_note: household.note,
    mobile_count: devicesIn(world, household.id).length + (household.otherPhones?.length ?? 0),
    carrier_count: household.carriers ?? 0,
  })),
})

export function profileDevices(world: World, device: Device, household: number) {
  // Compares the object itself, before the spread copies it, so `device` must be the very entry of
  // `world.devices`; a copy would leave no phone marked as this one.
  const running = devicesIn(world, household).map((phone) => ({
    ...phone,
    name: world.people.find(({ id }) => id === phone.member)?.name ?? '',
    isThis: phone === device,
  }))
  const others = world.households.find(({ id }) => id === household)?.otherPhones ?? []
  return [...running, ...others.map((phone) => ({ ...phone, isThis: false }))].map((phone) => ({
    code: phone.isThis ? 'this' : '',
    model: phone.model,
    name: phone.name,
    install_date: dateText(phone.registeredAt).replace(' ', 'T'),
  }))
}
