/*
 * Simulates both sign-in plugins in a browser by offering the accounts fetched from the address in
 * VITE_SOCIAL_ACCOUNTS in a dialog. Failures are thrown with the same texts that socialSignIn.ts
 * compares, so changing one here changes the outcome there. The Google part keeps nothing between
 * calls, whereas the Facebook calls share `connected`.
 */
import { chooseAction } from '../dialogs/pickers'
import type { ScriptPart } from '../platform'
import type { FacebookPlugin, GooglePlugin } from './socialSignIn'

interface Account {
  userId: string
  name: string
  email: string
}

interface Offer {
  title: string
  /** Choosing an entry without an account simulates a failed sign-in. */
  choices: { text: string; account?: Account }[]
}

async function chooseAccount(service: 'google' | 'facebook', cancelled: string) {
  const answer = await fetch(`${import.meta.env.VITE_SOCIAL_ACCOUNTS}${service}`)
  const { title, choices } = (await answer.json()) as Offer
  const place = await chooseAction({ title, options: choices.map(({ text }) => text) })
  // Compares with null because place 0 is the first entry.
  if (place === null) throw new Error(cancelled)
  const account = choices[place]?.account
  if (!account) throw new Error('The sign-in went wrong')
  return account
}

const tokenOf = ({ userId }: Account) => `token-of-${userId}`

/** The web implementation of Google sign-in: offers the sandbox's accounts. */
export const google: ScriptPart<GooglePlugin> = {
  async login() {
    const account = await chooseAccount('google', 'The user canceled the sign-in flow.')
    return { ...account, displayName: account.name, accessToken: tokenOf(account) }
  },
  logout() {},
}

let connected: Account | undefined

/** The same for Facebook, which remembers the last account. */
export const facebook: ScriptPart<FacebookPlugin> = {
  getLoginStatus: () => ({ status: connected ? 'connected' : 'unknown' }),
  async login() {
    connected = await chooseAccount('facebook', 'User cancelled.')
  },
  getAccessToken() {
    // This text equals `lapsed` in socialSignIn.ts, on which signInWithFacebook retries once.
    if (!connected) throw new Error('190')
    return { token: tokenOf(connected) }
  },
  api({ method }) {
    if (!connected) throw new Error('190')
    const { userId: id, name, email } = connected
    // The fields were read above, so the answer is still complete. The next getLoginStatus gives
    // "unknown", which makes signInWithFacebook call login again.
    if (method === 'DELETE') connected = undefined
    return { id, name, email }
  },
}
