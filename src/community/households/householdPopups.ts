import { $firebaseLogEvent } from '@/base/analytics'
import PictureDialog from '@/shell/dialogs/PictureDialog.vue'
import { showOverlay } from '@/shell/dialogs/showOverlay'
import { goHome, openPage } from '@/shell/router/views'
import welcomeHome from '@/ui/illustrations/welcome-home.svg'
import { t } from './texts'

const leave = () => goHome({ animate: true })

const action = (text: string, label: string, open: () => unknown) => ({
  text,
  run() {
    void $firebaseLogEvent('戶別序號邀請', label)
    open()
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
      action(t('SuccessOpenTabletPopUp.Button3'), '完成開通_已註冊登入_button_我知道了', leave),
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
      action(t('OpenTabletSkipLogin.Button2'), '完成開通_未註冊登入_button_我知道了', leave),
    ],
  })
