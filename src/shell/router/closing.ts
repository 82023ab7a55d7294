import { onScopeDispose, ref } from 'vue'
import { useAppStore } from '@/backend/store/appStore'
import { transitionEnded } from './views'

/** How many links and pushes are about to open something. No ad may come before it. */
export const openings = ref(0)

/** Until the new page has slid in, the one before is still in front. */
async function endOpening() {
  await transitionEnded('main')
  openings.value--
}

export async function whileOpening<T>(work: Promise<T>) {
  openings.value++
  try {
    return await work
  } finally {
    void endOpening()
  }
}

/** Resolves to whether it may end. */
type Question = () => boolean | Promise<boolean | undefined>

const questions = new Set<Question>()

/**
 * For what ends when a push or a link closes the login screen, the service screen and web pages. Asks for as long as the
 * component exists, or until the returned function is called.
 */
export function askBeforeClosing(question: Question) {
  questions.add(question)
  const stop = () => void questions.delete(question)
  onScopeDispose(stop, true)
  return stop
}

export async function mayCloseScreens() {
  if (useAppStore().loginType === null) return true // a sign-in that the app asks for by itself stays open
  for (const question of questions) if (!(await question())) return false
  return true
}

const covers: (() => unknown)[] = []

/** For what covers the pages besides, such as the e-wallet's own screens: `close` is called together with the others. */
export const closeWithScreens = (close: () => unknown) => void covers.push(close)

export const closeCovers = () => covers.forEach((close) => close())
