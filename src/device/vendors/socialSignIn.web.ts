import { t } from '@/i18n/messages'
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
  /** The choice without an account makes the sign-in fail. */
  choices: { text: string; account?: Account }[]
}

async function chooseAccount(service: 'google' | 'facebook', cancelled: string) {
  const answer = await fetch(`${import.meta.env.VITE_SOCIAL_ACCOUNTS}${service}`)
  const { title, choices } = (await answer.json()) as Offer
  const place = await chooseAction({ title, options: choices.map(({ text }) => text), cancel: t('General.Cancel') })
  if (place === null) throw new Error(cancelled)
  const account = choices[place]?.account
  if (!account) throw new Error('The sign-in went wrong')
  return account
}

const tokenOf = ({ userId }: Account) => `token-of-${userId}`

/** Stands in for Google's own sign-in: offers the accounts that the sandbox knows. */
export const google: ScriptPart<GooglePlugin> = {
  async login() {
    const account = await chooseAccount('google', 'The user canceled the sign-in flow.')
    return { ...account, displayName: account.name, accessToken: tokenOf(account) }
  },
  logout() {},
}

let connected: Account | undefined

/** The same for Facebook, which remembers who has signed in. */
export const facebook: ScriptPart<FacebookPlugin> = {
  getLoginStatus: () => ({ status: connected ? 'connected' : 'unknown' }),
  async login() {
    connected = await chooseAccount('facebook', 'User cancelled.')
  },
  getAccessToken() {
    if (!connected) throw new Error('190')
    return { token: tokenOf(connected) }
  },
  api({ method }) {
    if (!connected) throw new Error('190')
    const { userId: id, name, email } = connected
    if (method === 'DELETE') connected = undefined
    return { id, name, email }
  },
}
