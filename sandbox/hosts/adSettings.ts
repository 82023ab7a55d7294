/*
 * Lists a member's two ad switches and builds one route for each switch and position, such as
 * HideUserInterface/Close. The stored flags also steer the ads host, which empties its answer
 * while HideUserInterface is true.
 */
import type { Host, Route } from '../endpoint.ts'

const scheme = 'DovrinMemberAuthenticationHandler'

const change = (name: 'HideOfficialActivity' | 'HideUserInterface', to: 'Open' | 'Close'): Route => ({
  method: 'POST',
  path: `/VipIdentity/AdSwitch/${name}/${to}`,
  scheme,
  // Open stores true, which means hidden. The void drops the assigned value, so the route answers
  // undefined.
  answer: ({ member }) => void (member.account.adSwitches[name] = to === 'Open'),
})

/** Which ads a member has switched off. */
export const adSettings: Host = {
  base: '/api',
  routes: [
    {
      method: 'GET',
      path: '/VipIdentity/UserView',
      scheme,
      answer: ({ member }) => ({ AdSwitchSetting: member.account.adSwitches }),
    },
    change('HideOfficialActivity', 'Open'),
    change('HideOfficialActivity', 'Close'),
    change('HideUserInterface', 'Open'),
    change('HideUserInterface', 'Close'),
  ],
}
