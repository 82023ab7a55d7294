import { successAnswer } from '../codes.ts'
import type { Host, Request } from '../endpoint.ts'

function checkGuestCode({ codes, text }: Request) {
  const result = codes.check(text('Jwt'), '快速登入', text('Code'))
  if (result.outcome === 'right') codes.pass(result.phone, result.phone, text('Code'))
  return successAnswer(result)
}

export const ecommerce: Host = {
  base: '/api',
  routes: [
    {
      method: 'POST',
      path: '/Verification/SendSMSAuthenticateForGuest',
      body: { Phone: 'text' },
      answer: ({ codes, text }) => ({ Jwt: codes.send(text('Phone'), '快速登入') }),
    },
    {
      method: 'POST',
      path: '/Verification/SMSAuthenticateForGuest',
      body: { Code: 'text', Jwt: 'text', Phone: 'text', Source: 'text' },
      answer: checkGuestCode,
    },
  ],
}
