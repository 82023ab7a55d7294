import { ref, type Ref } from 'vue'
import { serviceAccountSetLogin, thisPhone } from '@/backend/endpoints/memberAccounts'
import { dataOf } from '@/backend/http'
import { signInWithFacebook, signInWithGoogle, type SocialSignIn } from '@/device/vendors/socialSignIn'
import { showToptip } from '@/ui/topTip'
import { t } from '../texts'
import { formSubmit, useAction } from '@/shell/page/useAction'
import type { useAfterSignIn } from './useAfterSignIn'

/** Quick sign-in for members who have linked their phone account to Google or Facebook. */
export function useSocialSignIn(busy: Ref<boolean>, arrive: ReturnType<typeof useAfterSignIn>['arrive']) {
  const isUnlinked = ref(false)

  const refusals = {
    401005: () => showToptip(t('MemberLogin.LoginErrorGoogle')),
    401006: () => showToptip(t('MemberLogin.LoginErrorFacebook')),
    401008: () => showToptip(t('MemberLogin.AccountNotExist')),
    403005: () => (isUnlinked.value = true),
    403007: () => (isUnlinked.value = true),
  }

  async function signInBy(method: 'Google' | 'Facebook', askService: () => Promise<SocialSignIn>) {
    const answer = await askService()
    if (answer.outcome === 'failed') throw new Error(`${method} could not sign the person in`)
    if (answer.outcome !== 'signedIn') return answer.outcome === 'refused' ? refusals[401005] : undefined
    const { identity, picture } = answer
    const { email } = identity
    const login = {
      ...(await thisPhone()),
      loginType: method === 'Google' ? 'GooglePlus' : 'FB',
      externalParam: identity,
      originalAccount: email,
    } as const
    return arrive(async () => dataOf(await serviceAccountSetLogin(login)), method, { email, picture })
  }

  const { run } = useAction(signInBy, { ...formSubmit, errors: refusals, busy })

  return {
    isUnlinked,
    handleGoogleLogin: () => run('Google', signInWithGoogle),
    handleFacebookLogin: () => run('Facebook', signInWithFacebook),
  }
}
