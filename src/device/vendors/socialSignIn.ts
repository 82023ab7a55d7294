import { ownPlugin, succeeded } from '../platform'

/** A Google or Facebook identity. Fields that aren't provided are empty. */
type SocialIdentity = Record<'userId' | 'idToken' | 'displayName' | 'email' | 'imageUrl' | 'gender', string>

/** `refused`: the provider returned no account. `picture` is the URL of the profile picture. */
export type SocialSignIn =
  { outcome: 'signedIn'; identity: SocialIdentity; picture: string } | { outcome: 'cancelled' | 'refused' | 'failed' }

interface GoogleAccount {
  userId?: string
  accessToken?: string
  displayName?: string
  email?: string
  imageUrl?: string
  gender?: string
}

export interface GooglePlugin {
  login(options: {
    scopes: string
    webClientId: string
    offline: boolean
    safeMode: boolean
  }): Promise<GoogleAccount | string>
  logout(): Promise<void>
}

interface FacebookProfile {
  id: string
  name?: string
  email?: string
  gender?: string
  picture?: { data?: { url?: string } }
}

export interface FacebookPlugin {
  /** "connected" if the user has signed in to this app before, otherwise "unknown". */
  getLoginStatus(options: { force: boolean }): Promise<{ status: string }>
  login(options: { permissions: string[] }): Promise<unknown>
  getAccessToken(): Promise<{ token: string }>
  /** A call of the Graph API. */
  api(call: { path: string; method?: 'GET' | 'DELETE' }): Promise<unknown>
}

const standIn = () => import('./socialSignIn.web')
const hasStandIn = Boolean(import.meta.env.VITE_SOCIAL_ACCOUNTS)
const onPhone = () => import('./socialSignIn.phone')

const Google = ownPlugin<GooglePlugin>(
  'GoogleSignIn',
  hasStandIn ? async () => (await standIn()).google : undefined,
  async () => (await onPhone()).google,
)
const Facebook = ownPlugin<FacebookPlugin>(
  'FacebookSignIn',
  hasStandIn ? async () => (await standIn()).facebook : undefined,
  async () => (await onPhone()).facebook,
)

const pause = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds))

/** Whether a provider's error contains one of these codes or messages. */
function says(failure: unknown, ...words: string[]) {
  const { code, errorCode, message } = Object(failure) as Record<string, unknown>
  return [failure, code, errorCode, message].some((word) => words.includes(String(word)))
}

export const forgetGoogle = () => succeeded(Google.logout())

/** Always shows the account chooser, even if an account was used before. */
export async function signInWithGoogle(): Promise<SocialSignIn> {
  void forgetGoogle()
  await pause(500)
  try {
    const account = await Google.login({ scopes: 'profile email', webClientId: '', offline: true, safeMode: true })
    if (typeof account === 'string' || !account.userId) return { outcome: 'refused' }
    const { userId, accessToken = '', displayName = '', email = '', imageUrl = '', gender = '' } = account
    // Google uses the e-mail address as the name if none is set.
    const identity = {
      userId,
      idToken: accessToken,
      displayName: displayName.replace(email, ''),
      email,
      imageUrl,
      gender,
    }
    return { outcome: 'signedIn', identity, picture: imageUrl }
  } catch (failure) {
    const isCancelled = says(failure, 'USER_CANCELLED', '12501', 'The user canceled the sign-in flow.')
    return { outcome: isCancelled ? 'cancelled' : 'failed' }
  }
}

const facebookStatus = async () => (await Facebook.getLoginStatus({ force: true })).status
const facebookProfile = () =>
  Facebook.api({ path: 'me?fields=id,name,email,gender,picture' }) as Promise<FacebookProfile>

/** Revokes the app's permissions, so that the next sign-in asks again. */
export async function forgetFacebook() {
  if ((await facebookStatus()) !== 'connected') return
  const { id } = await facebookProfile()
  await succeeded(Facebook.api({ path: `/${id}/permissions`, method: 'DELETE' }))
}

const lapsed = '190'

async function facebookToken() {
  const answer = await Facebook.getAccessToken().catch(() => null)
  if (!answer?.token) throw new Error(lapsed)
  return answer.token
}

/** Retries once if a permission has expired. */
export async function signInWithFacebook({ isRetry = false } = {}): Promise<SocialSignIn> {
  try {
    await forgetFacebook()
    if ((await facebookStatus()) === 'unknown') await Facebook.login({ permissions: ['email'] })
    const { id: userId, name: displayName = '', email = '', gender = '', picture } = await facebookProfile()
    const imageUrl = picture?.data?.url ?? ''
    const identity = { userId, idToken: await facebookToken(), displayName, email, imageUrl, gender }
    return { outcome: 'signedIn', identity, picture: `https://graph.facebook.com/${userId}/picture?type=normal` }
  } catch (failure) {
    if (says(failure, lapsed) && !isRetry) return signInWithFacebook({ isRetry: true })
    return { outcome: says(failure, 'USER_CANCELLED', '4201', 'User cancelled.') ? 'cancelled' : 'failed' }
  }
}
