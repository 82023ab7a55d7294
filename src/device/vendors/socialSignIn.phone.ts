/*
 * Signs in with Google and Facebook through one native plugin, and gives its answers the shapes
 * that `GooglePlugin` and `FacebookPlugin` ask for. The plugin is initialized once, when this
 * module loads. Both Google calls wait for that, but of the Facebook calls only `getLoginStatus`
 * does, so it has to come first.
 */
import { SocialLogin } from '@capgo/capacitor-social-login'
import { platform, type ScriptPart } from '../platform'
import type { FacebookPlugin, GooglePlugin } from './socialSignIn'

const settings = import.meta.env
const { VITE_GOOGLE_WEB_CLIENT: webClientId, VITE_GOOGLE_IOS_CLIENT: iOSClientId } = settings
const { VITE_FACEBOOK_APP: appId, VITE_FACEBOOK_CLIENT_TOKEN: clientToken } = settings

/** A provider that isn't configured is left out, and its calls fail. */
const ready = SocialLogin.initialize({
  google: webClientId ? { webClientId, iOSClientId, mode: 'online' } : undefined,
  facebook: appId ? { appId, clientToken } : undefined,
})

export const google: ScriptPart<GooglePlugin> = {
  async login() {
    await ready
    const { result } = await SocialLogin.login({ provider: 'google', options: { forcePrompt: true } })
    // An offline answer carries no profile to read below.
    if (result.responseType === 'offline') throw new Error('Google gave no profile')
    const { id, name, email, imageUrl } = result.profile
    return {
      userId: id ?? undefined,
      accessToken: result.accessToken?.token,
      displayName: name ?? undefined,
      email: email ?? undefined,
      imageUrl: imageUrl ?? undefined,
    }
  },
  async logout() {
    await ready
    await SocialLogin.logout({ provider: 'google' })
  },
}

const provider = 'facebook'
/**
 * Gives an empty text, not undefined, when there is no token.
 */
const getToken = async () => (await SocialLogin.getAuthorizationCode({ provider })).accessToken ?? ''

/** Facebook also takes DELETE as a form field, as browsers may send a form to another site without asking it first. */
async function revokePermissions(path: string) {
  const body = new URLSearchParams({ method: 'delete', access_token: await getToken() })
  await fetch(new URL(path, 'https://graph.facebook.com/'), { method: 'POST', body })
}

export const facebook: ScriptPart<FacebookPlugin> = {
  async getLoginStatus() {
    await ready
    const { isLoggedIn } = await SocialLogin.isLoggedIn({ provider })
    // The plugin only tells yes or no, so everything but a login is `unknown`.
    return { status: isLoggedIn ? 'connected' : 'unknown' }
  },
  async login() {
    // Without it, iOS gives no token for the Graph API.
    if (platform === 'ios') await SocialLogin.providerSpecificCall({ call: 'facebook#requestTracking', options: {} })
    return SocialLogin.login({ provider, options: { permissions: ['email'] } })
  },
  getAccessToken: async () => ({ token: await getToken() }),
  async api({ path, method }) {
    if (method !== 'DELETE') {
      // Of the path only the field list is used: `/me?fields=id,name` gives `['id', 'name']`.
      // Without a query, `fields` is undefined.
      const fields = new URLSearchParams(path.replace(/.*\?/, '')).get('fields')?.split(',')
      return (await SocialLogin.providerSpecificCall({ call: 'facebook#getProfile', options: { fields } })).profile
    }
    try {
      // Has to run before the logout, since it needs the token of the current login.
      await revokePermissions(path)
    } finally {
      // Signs out on the phone even if revoking failed; that error still reaches the caller
      // afterwards.
      await SocialLogin.logout({ provider })
    }
    return {}
  },
}
