import zhTW from './zhTW.json'

/** In the picker's order. `id` is the host's code, and `text` the number in the text keys. */
const types = [
  { id: 1, text: 1 },
  { id: 2, text: 2 },
  { id: 3, text: 3 },
  { id: 4, text: 4 },
  { id: 0, text: 5 },
] as const

export type FeedbackType = (typeof types)[number]

const homeRepair = 3
const communitiesWithoutRepairs = ['19122603', '16051002']

export const isTypeHidden = (typeId: number, communityId: string) =>
  typeId === homeRepair && communitiesWithoutRepairs.includes(communityId)

export const offeredTypes = (communityId: string) => types.filter(({ id }) => !isTypeHidden(id, communityId))

export const findType = (typeId: number) => types.find(({ id }) => id === typeId)

/** A single case names its type in Chinese, whatever the app's language. */
export const findTypeByName = (name: string) =>
  types.find(({ text }) => zhTW.FeedbackList[`FeedbackType${text}`] === name)

export const FileType = { photo: 1, document: 2 } as const
