import { $checkImageLoad } from '@/base/pictures'
import { $sleep } from '@/base/data'
import { checkCooperationImage, getResidenceBuilder } from '@/backend/community/builderTheme'
import { useAppStore } from '@/backend/store/appStore'
import { hideSplash } from '@/device/splash'

const longestWait = 2000
const timeToLook = 2000

let tellGone = () => {}

/** Resolves when the splash screen is gone. Deep links wait for it. */
export const splashGone = new Promise<void>((resolve) => (tellGone = resolve))

async function builderPicture() {
  const residence = getResidenceBuilder()
  if (!residence) return ''
  const picture = await checkCooperationImage('builderSplash.webp', '', residence)
  if (picture) await $checkImageLoad(picture)
  return picture
}

/** Hides the native splash screen, showing the builder's splash image first if there is one. Waits are capped. */
export async function leaveSplash() {
  const store = useAppStore()
  const picture = await Promise.race([builderPicture().catch(() => ''), $sleep(longestWait)])
  store.builderSplash = picture ?? ''
  await hideSplash()
  if (picture) await $sleep(timeToLook)
  store.builderSplash = ''
  tellGone()
}
