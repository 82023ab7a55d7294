import {
  claimResidence,
  claimTheme,
  removeBuilderEnv,
  removeResidenceBuilder,
  restoreBuilderEnv,
  setBuilderEnv,
  setResidenceBuilder,
} from './builderTheme'
import { themeCheckTheme } from '../endpoints/communities'
import { requireSuccess } from '../http'

/** The theme of a community: null when it has none, a rejection when nobody can tell. */
async function askForTheme(communityId?: string) {
  const theme = requireSuccess(await themeCheckTheme(communityId))
  return theme?.ConstructionMainId ? theme : null
}

type Answer = ReturnType<typeof askForTheme>

async function followResidence(answer: Answer) {
  const isCurrent = claimResidence()
  const theme = await answer.catch(() => undefined)
  if (theme === undefined || !isCurrent()) return
  if (theme) setResidenceBuilder(theme)
  else removeResidenceBuilder()
}

/** Remembers the builder of the member's home, without a change of the theme in force. */
export const refreshResidenceBuilder = (communityId: string) => followResidence(askForTheme(communityId))

interface Options {
  /** When nobody can tell, the last theme stays in force. */
  fallbackToCacheOnError?: boolean
  /** The community is also the member's home. */
  isResidence?: boolean
}

/** Gives the app the look of a community's builder, or its own. */
export async function checkBuilder(
  communityId: string | undefined,
  { fallbackToCacheOnError = true, isResidence = false }: Options = {},
) {
  const isCurrent = claimTheme()
  const answer = askForTheme(communityId)
  if (isResidence) void followResidence(answer)
  const theme = await answer.catch(() => undefined)
  if (!isCurrent()) return
  if (theme) await setBuilderEnv(theme, isCurrent)
  else if (theme === undefined && fallbackToCacheOnError) await restoreBuilderEnv(isCurrent)
  else removeBuilderEnv()
}
