import { accountCheckIsGuestMemberByPhone } from '../endpoints/account'
import { memberId } from './membership'
import { useAppStore } from '../store/appStore'

/** Checks whether the member is a guest. Only guests are checked again, since they may have set a password. */
export async function checkIsGuestMemberByPhone(phone?: string) {
  const store = useAppStore()
  if (!phone || !store.loginStatus) {
    store.isGuestMember = false
    store.hasCheckedGuestMember = false
    return
  }
  if (store.hasCheckedGuestMember && !store.isGuestMember) return
  const member = memberId()
  const answer = await accountCheckIsGuestMemberByPhone({ Phone: phone }).catch(() => null)
  if (!answer?.Data || memberId() !== member) return
  store.isGuestMember = answer.Data.IsGuestMember
  store.hasCheckedGuestMember = true
}
