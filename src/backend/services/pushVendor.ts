/*
 * Links the device at the push vendor to whoever is signed in, and shows the vendor's foreground
 * messages as notices. After starting the SDK and waiting, initialize sets isInfobipInit and
 * watches loginStatus; each change queues a run of link(). That run compares the vendor's user
 * with the member, unlinks a different one through the back end, identifies the new one and then
 * copies the profile.
 */
import { watch } from 'vue'
import { $sleep } from '@/base/data'
import { EnvConfig } from '@/base/env'
import { showNotice } from '@/device/dialogs/notice'
import { openInSystem } from '@/device/openAddress'
import { succeeded } from '@/device/platform'
import { vendorSdk, type VendorEvent, type VendorMessage, type VendorUser } from '@/device/push/pushVendor'
import { depersonalizePush } from '../endpoints/pushVendor'
import { memberId, readMembership } from '../session/membership'
import { useAppStore } from '../store/appStore'
import { useInfobipStore } from '../store/infobip'

/** Handlers that open the links in the vendor's messages. */
interface Openers {
  webPage: (address: string) => void
  deepLink: (address: string) => void
}

const timeToStart = 2000

/** Starts the vendor's SDK and keeps the device linked to the signed-in member. Resolves when the SDK is ready. */
async function initialize(open: Openers) {
  void succeeded(
    vendorSdk.init({
      applicationCode: EnvConfig.InfobipApplicationCode,
      geofencing: false,
      keepsUserData: false,
      android: { icon: 'iconss', iconColor: '#15beae', severalNotices: true },
      ios: { notificationTypes: ['alert', 'badge', 'sound'], handlesAllNotifications: false },
    }),
  )
  void succeeded(vendorSdk.addListener('messageReceived', (message) => void showMessage(message, open)))
  void succeeded(
    vendorSdk.addListener('notificationTapped', ({ deeplink }) => {
      if (deeplink) open.deepLink(deeplink)
    }),
  )
  // While isInfobipInit is unset, personalize leaves the SDK alone, so no linking starts during
  // this wait.
  await $sleep(timeToStart)
  void succeeded(allowPushes())
  useInfobipStore().isInfobipInit = true
  // The watch isn't immediate: it reacts to changes of loginStatus from here on, not to the status
  // it finds.
  watch(() => useAppStore().loginStatus, personalize)
}

const allowPushes = async () =>
  vendorSdk.saveInstallation({ ...(await vendorSdk.fetchInstallation()), isPushRegistrationEnabled: true })

/** The OS doesn't show the vendor's messages while the app is in the foreground, so the app does. */
async function showMessage(message: VendorMessage, open: Openers) {
  const { title, body, originalPayload, customPayload, browserUrl, webViewUrl, deeplink } = message
  // A message has to opt in through its payload; one without the foreground flag is ignored here.
  if (useAppStore().systemMaintenance.open || !customPayload?.foreground) return
  const isTapped = await showNotice({ title: title ?? originalPayload?.aps?.alert?.title ?? '', message: body })
  if (!isTapped) return
  // At most one target opens, in this order, even if the message carries all three.
  if (browserUrl) openInSystem(browserUrl)
  else if (webViewUrl) open.webPage(webViewUrl)
  else if (deeplink) open.deepLink(deeplink)
}

const personalInfo = () => readMembership()?.personalInfo ?? {}

/** The phone number in international format. */
function phones() {
  const { CountryCode = '', PhoneAccount } = personalInfo()
  // The first digit is dropped as the domestic leading zero: +886 and 0912345678 give
  // 886912345678. Without a number the list is empty.
  return PhoneAccount ? [CountryCode.replace('+', '') + PhoneAccount.slice(1)] : []
}

async function link() {
  // Undefined means that nobody is signed in; the run then ends after the unlinking.
  const member = useAppStore().loginStatus ? memberId()?.toString() : undefined
  // A failed fetch counts as an unlinked device, so a signed-in member with a phone number is
  // identified again.
  const user = await vendorSdk.fetchUser().catch((): VendorUser => ({}))
  const isLinked = Boolean(user.externalUserId || user.phones?.length)
  // Has to come before personalize, so that the device is free for the new member. After a
  // sign-out, member is undefined and differs from whatever id the vendor still holds.
  if (isLinked && user.externalUserId !== member) await depersonalize()
  if (!member) return
  const identity = { phones: phones(), externalUserId: member }
  // If the id and the first phone number both match, the member is linked already and only the
  // profile is sent.
  if (user.externalUserId !== member || user.phones?.[0] !== identity.phones[0]) await vendorSdk.personalize(identity)
  await updateUserData()
}

/**
 * The tail of the queue. Each call starts after the previous one has ended, so a quick sign-out
 * and sign-in can't interleave, and each reads the login status when its turn comes.
 */
let linking = Promise.resolve(true)

/** Links the device to the signed-in member, or unlinks it. Calls are queued. */
const personalize = () => (linking = linking.then(() => useInfobipStore().isInfobipInit && succeeded(link())))

async function depersonalize() {
  const { pushRegistrationId } = await vendorSdk.fetchInstallation()
  if (pushRegistrationId) await succeeded(depersonalizePush(pushRegistrationId))
}

/**
 * Any other value, also a numeric one, finds no entry and leaves the gender undefined.
 */
const genders = new Map<unknown, VendorUser['gender']>([
  ['male', 'Male'],
  ['female', 'Female'],
])

async function copyPersonalInfo() {
  // The fetched user is the base of what is saved, so fields that the profile doesn't cover, such
  // as custom attributes, are sent back unchanged.
  const user = await vendorSdk.fetchUser()
  const { Name, Gender, Birthday = '', Email } = personalInfo()
  // A date in the year 0001 stands for no birthday. A real one is cut to its first ten characters:
  // 1988-05-17 00:00:00 becomes 1988-05-17.
  const isKnown = Birthday && !Birthday.startsWith('0001')
  await vendorSdk.saveUser({
    ...user,
    firstName: Name,
    gender: genders.get(Gender),
    birthday: isKnown ? Birthday.slice(0, 10).replaceAll('/', '-') : undefined,
    emails: Email ? [Email] : undefined,
  })
}

/** Sends the member's updated profile to the vendor. */
const updateUserData = () => succeeded(copyPersonalInfo())

export const pushVendor = {
  initialize,
  personalize,
  updateUserData,
  fetchUser: () => vendorSdk.fetchUser(),
  saveUser: (user: VendorUser) => vendorSdk.saveUser(user),
  submitEvent: (event: VendorEvent) => void succeeded(vendorSdk.submitEvent(event)),
}
