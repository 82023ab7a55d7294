/*
 * Carries out what a tap or a long press on a chat bubble asks for. A tap needs a connection and
 * then leads to the photo viewer, the system browser or a place in the app, depending on the
 * bubble's picture and link. A long press builds its menu from what the bubble allows.
 */
import { $firebaseLogEvent } from '@/base/analytics'
import { useAppStore } from '@/backend/store/appStore'
import { chooseAction } from '@/device/dialogs/pickers'
import { playHaptic } from '@/device/haptics'
import { openInSystem } from '@/device/openAddress'
import { openByUrlScheme } from '@/navigation/links/urlScheme'
import { copyWithToast } from '@/shell/dialogs/copyWithToast'
import { $disconnectionShowToast, $showToast } from '@/shell/dialogs/dialogs'
import { openPhotoViewer } from '@/shell/photos/openPhotoViewer'
import type { ChatBubble } from './bubbles'
import { t } from './texts'

export function openLink(address: string) {
  if (!openInSystem(address)) $showToast(t('ChatDetail.InvalidLink'))
}

/**
 * Links opened from other types of room are not logged.
 */
const linkEvents: Partial<Record<string, [category: string, label: string]>> = {
  EcConsultation: ['聊聊', '點擊查看諮詢單_'],
  EcPlatformConsultation: ['平台諮詢', '點擊訂購連結_'],
}

/** Opens what a bubble stands for: its link in the app or in the system browser, or its picture. */
export function openBubble({ image, link = '' }: ChatBubble, roomType: string, roomTitle: string) {
  if (!useAppStore().onLineType) return $disconnectionShowToast()
  // A picture that carries a link is treated as a link.
  if (image && !link) return void openPhotoViewer([image], { share: true })
  if (!/redezedava[rR]ed/.test(link)) return link.includes('http') ? openLink(link) : openLink('')
  const event = linkEvents[roomType]
  if (event) void $firebaseLogEvent(event[0], event[1] + roomTitle)
  void openByUrlScheme(link)
}

/** What a long press on a message offers. */
export async function openMenu({ text, image, canResend }: ChatBubble, resend: () => unknown) {
  const actions = [
    ...(canResend ? [{ label: t('ChatDetail.Resend'), run: resend }] : []),
    ...(text && !image ? [{ label: t('ChatDetail.Copy'), run: () => copyWithToast(text) }] : []),
  ]
  // Without an action there is neither a vibration nor an empty menu.
  if (!actions.length) return
  playHaptic('medium')
  const choice = await chooseAction({
    title: t('ChatDetail.MessageOptions'),
    options: actions.map(({ label }) => label),
  })
  // The choice is a position in `actions`, so the options must keep its order. Position 0 is a
  // valid choice, hence the comparison with null.
  if (choice !== null) await actions[choice]?.run()
}
