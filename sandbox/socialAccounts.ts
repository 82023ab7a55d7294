/*
 * Answers the account chooser of a social sign-in with a title and a list of choices, read from
 * the people's links at the time of the call. An unknown service gets null.
 */
import type { Route } from './endpoint.ts'

const services = { google: { name: 'Google', type: 1 }, facebook: { name: 'Facebook', type: 2 } }
const isService = (name: string): name is keyof typeof services => name in services

/** The entries of the simulated account chooser: the linked accounts, an unlinked one, and a failed sign-in. */
export const socialAccountRoute: Route = {
  method: 'GET',
  path: '/social-accounts/{service}',
  bare: true,
  answer({ world, text }) {
    const service = text('service')
    if (!isService(service)) return null
    const { name, type } = services[service]
    // One entry per link, so a person with two links of this type appears twice. The link's
    // `userId` and `email` come after the spread and replace the person's own.
    const linked = world.people.flatMap((person) =>
      person.socialLinks
        .filter((link) => link.type === type)
        .map(({ userId, email }) => ({ ...person, userId, email })),
    )
    const stranger = { userId: `${service}-stranger`, name: '周文彬', email: 'wenbin.chou@example.com' }
    return {
      title: `使用 ${name} 帳號登入`,
      choices: [
        ...linked.map(({ userId, name, email }) => ({ text: `${name} ${email}`, account: { userId, name, email } })),
        { text: `${stranger.name} ${stranger.email}（尚未連結）`, account: stranger },
        { text: '登入時發生錯誤' },
      ],
    }
  },
}
