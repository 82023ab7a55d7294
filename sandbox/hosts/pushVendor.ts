import type { Host, Route } from '../endpoint.ts'

/** Whom the push vendor takes a phone to belong to, by the id of its registration for pushes. */
export type VendorUsers = Map<string, unknown>

export const pushVendor: Host = {
  base: '',
  key: 'pushVendor',
  versionless: true,
  routes: [
    {
      method: 'POST',
      path: '/people/2/contactInformation/push/{id}/depersonalize',
      scheme: 'App',
      bare: true,
      answer: ({ vendorUsers, text }) => ({ pending: !vendorUsers.delete(text('id')) }),
    },
  ],
}

/** For the stand-in of the vendor's SDK in browsers, and for whoever sends it a message. */
export const vendorRoutes: Route[] = [
  {
    method: 'POST',
    path: '/push-vendor/messages',
    bare: true,
    body: {
      title: 'text?',
      body: 'text',
      browserUrl: 'text?',
      webViewUrl: 'text?',
      deeplink: 'text?',
      customPayload: 'record?',
    },
    answer: ({ pushes, values }) => ({
      apps: pushes.send(
        values('title', 'body', 'browserUrl', 'webViewUrl', 'deeplink', 'customPayload'),
        undefined,
        'vendor',
      ),
    }),
  },
  {
    method: 'GET',
    path: '/push-vendor/{id}/user',
    bare: true,
    answer: ({ vendorUsers, text }) => vendorUsers.get(text('id')) ?? {},
  },
  {
    method: 'PUT',
    path: '/push-vendor/{id}/user',
    body: { user: 'record' },
    answer: ({ vendorUsers, text, value }) => void vendorUsers.set(text('id'), value('user')),
  },
]
