/** How far the community's clocks are ahead of UTC. Taiwan has no daylight saving time. */
export const communityOffset = 8 * 3_600_000
