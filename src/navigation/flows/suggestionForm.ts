import { EnvConfig } from '@/base/env'
import { Browser } from '../browser/browser'

/** Where people tell what they miss, and what doesn't work. */
export const SuggestionFormBrowser = () =>
  Browser(EnvConfig.SuggestionFormUrl, { title: 'App建議回饋', backButton: false })
