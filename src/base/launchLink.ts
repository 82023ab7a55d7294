import { EnvConfig } from './env'

/** A link for sharing, which opens the app at a page code: `launchLink('bill', { id })`. */
export function launchLink(page: string, values: Record<string, string | number>) {
  const param = Object.entries(values).map(([key, value]) => `${key}:${encodeURIComponent(value)}`)
  return `${EnvConfig.LaunchPageUrl}launchApp.html?page=${page}&param=${param.join(';')}`
}
