import { formatDate } from '@/base/dates'
import { serviceAccountSetUpdateServiceAccountTransferEndByAccountData } from '@/backend/endpoints/memberAccounts'
import { requireSuccess } from '@/backend/http'
import type { useProfileForm } from './useProfileForm'

export async function saveProfile({ name, birthday, gender }: ReturnType<typeof useProfileForm>['profile']) {
  requireSuccess(
    await serviceAccountSetUpdateServiceAccountTransferEndByAccountData({
      userName: name,
      birthday: birthday ? formatDate(birthday, 'YYYY-MM-DD') : '',
      gender: gender ?? '',
    }),
  )
}
