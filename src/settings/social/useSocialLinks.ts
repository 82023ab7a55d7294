/*
 * Links the member's account to external sign-in providers and removes such links. Two lists are
 * loaded side by side, the links and the data transfers, and the state offered to a page is
 * computed from them. A toggle either signs in with the provider and binds the identity, or asks
 * first and then deletes the link. Both paths load the lists again after the server has accepted
 * the change, so the computed state follows without being set by hand.
 */
import { computed } from 'vue'
import {
  serviceAccountSetDeleteServiceAccountExternalMap,
  serviceAccountSetGetPhoneServiceAccountExternalMapList,
  serviceAccountSetGetServiceAccountTransferList,
  serviceAccountSetServiceAccountPhoneBindExternal,
  thisPhone,
} from '@/backend/endpoints/memberAccounts'
import { listFrom } from '@/backend/http'
import { succeeded } from '@/device/platform'
import { forgetFacebook, forgetGoogle, signInWithFacebook, signInWithGoogle } from '@/device/vendors/socialSignIn'
import { $alert, $confirm, $showToast } from '@/shell/dialogs/dialogs'
import { formSubmit, useAction } from '@/shell/page/useAction'
import { useLoad } from '@/shell/page/useLoad'
import { showToptip } from '@/ui/topTip'
import { t } from './texts'
import { hasOpenStep, providers } from './transfers'

/**
 * Its keys define Provider, so link and unlink accept just these two, although `providers` also
 * has an entry for Apple.
 */
const services = {
  Google: { loginType: 'GooglePlus', signIn: signInWithGoogle, forget: forgetGoogle },
  Facebook: { loginType: 'FB', signIn: signInWithFacebook, forget: forgetFacebook },
} as const
type Provider = keyof typeof services

const showGoogleFailure = () => showToptip(t('SocialAccountLink.GoogleFail'))

/**
 * Messages by error code for both providers. Google adds one more code of its own below.
 */
const linkErrors = {
  403001: () => showToptip(t('SocialAccountLink.AlreadyLinked')),
  403002: () => $alert({ alertTitle: t('SocialAccountLink.TakenTitle'), alertText: t('SocialAccountLink.TakenText') }),
  500005: () => showToptip(t('SocialAccountLink.TransferFail')),
}

export function useSocialLinks() {
  // Both lists start as null, which isLoaded and hasTransfers use to tell "not loaded yet" from an
  // empty list.
  const links = useLoad(async () => listFrom(await serviceAccountSetGetPhoneServiceAccountExternalMapList()), null)
  const transfers = useLoad(async () => listFrom(await serviceAccountSetGetServiceAccountTransferList()), null)
  const load = () => Promise.all([links.load(), transfers.load()])

  const linksTo = (provider: Provider) =>
    (links.data.value ?? []).filter((entry) => entry.ServiceAccountAType === providers[provider].type)
  const isLinked = (provider: Provider) => linksTo(provider).length > 0
  // Needs at least one link, of whatever type, and a transfer step with status 0 or -1. Links with
  // statuses [1, 1] give false, with [1, 0] true.
  const isShowDetailLink = computed(() => Boolean(links.data.value?.length) && hasOpenStep(transfers.data.value ?? []))

  // Signs in on the device first, then binds the identity on the server. The success message is
  // returned as a function, after the lists have been loaded again.
  async function link(provider: Provider) {
    const { loginType, signIn } = services[provider]
    const answer = await signIn()
    // Thrown so that the action treats it like a failed request.
    if (answer.outcome === 'failed') throw new Error(`The ${provider} sign-in failed`)
    // A refused sign-in gets the Google message; other outcomes without an identity end silently.
    if (answer.outcome !== 'signedIn') return answer.outcome === 'refused' ? showGoogleFailure : undefined
    const account = { loginType, externalParam: answer.identity, originalAccount: answer.identity.email }
    // The account's fields are spread last, so they win over fields of the same name from
    // thisPhone.
    await serviceAccountSetServiceAccountPhoneBindExternal({ ...(await thisPhone()), ...account })
    await load()
    return () => $showToast(t('SocialAccountLink.LinkSuccess'))
  }

  async function unlink(Provider: Provider) {
    const [entry, ...others] = linksTo(Provider)
    // Goes on only with exactly one link that has an id. With two entries of this type, `others`
    // isn't empty and nothing is deleted.
    if (!entry?.ExternalServiceAccountId || others.length) return
    const externalServiceAccountId = entry.ExternalServiceAccountId
    await serviceAccountSetDeleteServiceAccountExternalMap({ externalServiceAccountId })
    // Comes after the deletion, so a rejected request leaves the provider's sign-in on the device
    // as it was.
    await Promise.all([succeeded(services[Provider].forget()), load()])
    return () =>
      $alert({
        alertTitle: t('SocialAccountLink.RemovedTitle'),
        alertText: t('SocialAccountLink.RemovedText', { Provider }),
      })
  }

  const linking = {
    Google: useAction(() => link('Google'), {
      spinner: true,
      errors: { ...linkErrors, 401005: showGoogleFailure },
    }),
    Facebook: useAction(() => link('Facebook'), { spinner: true, errors: { ...linkErrors } }),
  }
  const unlinking = useAction(unlink, {
    ...formSubmit,
    errors: {
      401012: () =>
        $alert({ alertTitle: t('SocialAccountLink.MovingTitle'), alertText: t('SocialAccountLink.MovingText') }),
      403003: () => showToptip(t('SocialAccountLink.NoSuchLink')),
    },
  })

  // Linking needs no question, while removing a link does.
  async function toggle(Provider: Provider) {
    if (!isLinked(Provider)) return linking[Provider].run()
    const question = {
      confirmText: t('SocialAccountLink.RemoveConfirm', { Provider }),
      confirmButton: t('SocialAccountLink.Remove'),
    }
    // Both false and undefined, a dialog closed without an answer, keep the link.
    if (await $confirm(question)) await unlinking.run(Provider)
  }

  return {
    isLoaded: computed(() => links.data.value !== null),
    hasTransfers: computed(() => transfers.data.value !== null),
    waiting: links.waiting,
    failure: computed(() => links.failure.value ?? transfers.failure.value),
    load,
    isLinked,
    isShowDetailLink,
    toggle,
  }
}
