import { $firebaseLogEvent } from '@/base/analytics'
import PictureDialog from '@/shell/dialogs/PictureDialog.vue'
import { showOverlay } from '@/shell/dialogs/showOverlay'
import { goHome, onPageLeft, openPage } from '@/shell/router/views'
import welcomeHome from '@/ui/illustrations/welcome-home.svg'
import { t, tList } from './texts'

/** Without `open` it only closes the dialog, which keeps a page that a link or push has opened below. */
const action = (text: string, label: string, open?: () => unknown) => ({
  text,
  run() {
    void $firebaseLogEvent('戶別序號邀請', label)
    open?.()
  },
})
const goInvite = () => openPage('inviteFamily')

/** Success dialog for a first household, with its gift. */
export const createSuccessOpenTablet = (userName: string, ticketNum: number) =>
  showOverlay(PictureDialog, {
    picture: '/static/img/member/upgrade/first-welcome/gifts.svg',
    title: t('SuccessOpenTabletPopUp.Title', { userName }),
    text: [
      t('SuccessOpenTabletPopUp.Content1'),
      t('SuccessOpenTabletPopUp.Content2', { ticketNum }),
      t('SuccessOpenTabletPopUp.Content3'),
    ],
    actions: [
      action(t('SuccessOpenTabletPopUp.Button1'), '完成開通_已註冊登入_button_邀請家庭成員開通', goInvite),
      action(t('SuccessOpenTabletPopUp.Button2'), '完成開通_已註冊登入_button_立即使用獎勵', () =>
        openPage('myTickets'),
      ),
      action(t('SuccessOpenTabletPopUp.Button3'), '完成開通_已註冊登入_button_我知道了'),
    ],
  })

/** The same without a gift: the user isn't signed in, or redeeming it failed. */
export const createOpenTabletSkipLogin = () =>
  showOverlay(PictureDialog, {
    picture: welcomeHome,
    title: t('OpenTabletSkipLogin.Title'),
    text: [t('OpenTabletSkipLogin.Content')],
    actions: [
      action(t('OpenTabletSkipLogin.Button1'), '完成開通_未註冊登入_button_邀請家庭成員開通', goInvite),
      action(t('OpenTabletSkipLogin.Button2'), '完成開通_未註冊登入_button_我知道了'),
    ],
  })

let expiredDialog: ReturnType<typeof showOverlay<void>> | undefined

/** Says that an invitation has expired or was used, and offers the other ways to activate. */
export function createNewInviteFamily() {
  const label = (button: string) => `戶別開通邀請頁_序號已失效_button_${button}`
  expiredDialog?.close()
  const dialog = showOverlay(PictureDialog, {
    title: t('SerialNumFailPopUp.Title'),
    text: tList('SerialNumFailPopUp.Content'),
    actions: [
      action(t('SerialNumFailPopUp.Button1'), label('管理員掃描開通條碼'), () => openPage('barcode')),
      action(t('SerialNumFailPopUp.Button2'), label('輸入戶別開通序號'), () => openPage('serialOpenTablet')),
      action(t('SerialNumFailPopUp.Button3'), label('我知道了'), () => goHome({ animate: true })),
    ],
  })
  expiredDialog = dialog
  // Otherwise its last button would leave a page that a link or push has opened below it.
  void dialog.closed.then(onPageLeft(dialog.close))
}
