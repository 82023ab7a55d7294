import { Format } from '@/base/formats'
import { serviceAccountSetUpdateServiceAccountTransferEndByAccountData } from '@/backend/endpoints/memberAccounts'
import type { useProfileForm } from './useProfileForm'

export async function saveProfile({ name, birthday, gender }: ReturnType<typeof useProfileForm>['profile']) {
  await serviceAccountSetUpdateServiceAccountTransferEndByAccountData({
    userName: name,
    birthday: birthday ? Format(birthday, 'YYYY-MM-DD') : '',
    gender: gender ?? '',
  })
}
