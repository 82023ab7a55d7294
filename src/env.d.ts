/**
 * Types the settings read through import.meta.env, and makes parsed JSON unknown throughout the
 * program. Each setting is optional text, so callers need a fallback or a check, as when
 * socialSignIn.ts turns VITE_SOCIAL_ACCOUNTS into a Boolean. The declarations merge with global
 * ones only while there is no import or export at the top level here.
 */
interface ImportMetaEnv {
  readonly VITE_MODE?: 'local' | 'staging' | 'prod'
  readonly VITE_HOSTS?: string
  readonly VITE_SECURE_KEY?: string
  readonly VITE_MAINTENANCE_KEY?: string
  readonly VITE_EVENTS_KEY?: string
  readonly VITE_TRANSPORT_API?: string
  readonly VITE_TRANSPORT_ID?: string
  readonly VITE_TRANSPORT_KEY?: string
  readonly VITE_RAILWAY_URL?: string
  readonly VITE_IOS_STORE?: string
  readonly VITE_PUSH_VENDOR_API?: string
  readonly VITE_PUSH_VENDOR_KEY?: string
  readonly VITE_PUSH_VENDOR_CODE?: string
  readonly VITE_NO_REPLY_ADDRESS?: string
  readonly VITE_AD_UNITS?: string
  readonly VITE_PUSH_STREAM?: string
  readonly VITE_PUSH_VENDOR_SDK?: string
  readonly VITE_FORMS_URL?: string
  readonly VITE_FEATURE_WISH_FORM?: string
  readonly VITE_PRODUCT_WISH_FORM?: string
  readonly VITE_MAP_SEARCH?: string
  readonly VITE_PARTNER_REPORT_FORM?: string
  readonly VITE_LINE_ADD_FRIEND?: string
  readonly VITE_LINE_ADD_FRIEND_PICTURE?: string
  readonly VITE_LINE_SUPPORT_CHAT?: string
  readonly VITE_LINE_ACCOUNT?: string
  readonly VITE_LINE_ACCOUNT_5?: string
  readonly VITE_LINE_ACCOUNT_199?: string
  readonly VITE_SOCIAL_ACCOUNTS?: string
  readonly VITE_GOOGLE_WEB_CLIENT?: string
  readonly VITE_GOOGLE_IOS_CLIENT?: string
  readonly VITE_FACEBOOK_APP?: string
  readonly VITE_FACEBOOK_CLIENT_TOKEN?: string
  readonly VITE_PHONE_STAND_INS?: string
  readonly VITE_HOUSEHOLD_GIFT?: string
  readonly VITE_PRIZE_LINE?: string
  readonly VITE_DEMO_SERIAL?: string
}

// What comes from outside has no type until someone has looked at it.
interface JSON {
  /**
   * Joins the standard library's overload that returns `any`, so callers must narrow or cast the
   * result.
   */
  parse(text: string, reviver?: (this: unknown, key: string, value: unknown) => unknown): unknown
}
/**
 * Response extends Body, so this also covers the answers of fetch, as in chooseAccount, which
 * casts to Offer.
 */
interface Body {
  json(): Promise<unknown>
}
