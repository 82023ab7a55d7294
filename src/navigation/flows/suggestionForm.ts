import { EnvConfig } from '@/base/env'
import { Browser } from '../browser/browser'

/** Opens the feedback form. */
export const SuggestionFormBrowser = () =>
  Browser(EnvConfig.SuggestionFormUrl, { title: 'App建議回饋', backButton: false })
