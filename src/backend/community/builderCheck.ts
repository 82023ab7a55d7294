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

/** Fetches a community's theme. Resolves to null if it has none; rejects if the request fails. */
async function askForTheme(communityId?: string) {
  const theme = (await themeCheckTheme(communityId)).Data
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

/** Stores the builder of the default community, without changing the active theme. */
export const refreshResidenceBuilder = (communityId: string) => followResidence(askForTheme(communityId))

interface Options {
  /** If the request fails, restore the last theme. */
  fallbackToCacheOnError?: boolean
  /** Whether this is also the default community. */
  isResidence?: boolean
}

/** Applies the theme of the community's builder, or the default theme. */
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
