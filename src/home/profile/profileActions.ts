/*
 * The actions behind the profile page's buttons, which open pages, forms and links or copy the
 * referral code. Those wrapped in `ifOnline` show the disconnection toast instead when the store
 * reports no connection.
 */
import { $firebaseLogEvent } from '@/base/analytics'
import { EnvConfig } from '@/base/env'
import { useAppStore } from '@/backend/store/appStore'
import { Browser } from '@/navigation/browser/browser'
import { openExternalLink } from '@/navigation/browser/outsideLinks'
import { copyWithToast } from '@/shell/dialogs/copyWithToast'
import { $disconnectionShowToast, $showToast } from '@/shell/dialogs/dialogs'
import { openPage } from '@/shell/router/views'
import { t } from './texts'

const referralOfferId = '23051101'

/**
 * Returns a handler that reads the store on each call, so a button created while offline works
 * once the connection is back.
 */
const ifOnline = (action: () => unknown) => () => (useAppStore().onLineType ? action() : $disconnectionShowToast())

export const showInDevelopment = () => $showToast(t('Profile.InDev'))

export const openFaq = () => openExternalLink(EnvConfig.FaqUrl)

export const openContactPage = () =>
  Browser(EnvConfig.SuggestionFormUrl, { title: t('Profile.ContactUs'), backButton: false })

export const openReferralOffer = ifOnline(() => openPage('adDetail', { BdId: referralOfferId }))

/**
 * Without a referral code, an empty string is passed on to be copied.
 */
export const copyReferralCode = ifOnline(() =>
  copyWithToast(useAppStore().personalInfo?.ReferralCode ?? '', t('General.CopySuccess')),
)

export const openGameCenter = ifOnline(() => {
  void $firebaseLogEvent('個人', 'click_button_遊戲專區')
  void openPage('gameCenter')
})
