export const isNightAt = (now: Date) => now.getHours() >= 18 || now.getHours() <= 5

export const greetingAt = (now: Date) =>
  isNightAt(now) ? 'GoodEvening' : now.getHours() < 12 ? 'GoodMorning' : 'GoodAfterNoon'
