/*
 * Lists the sample pages for signing up, signing in and upgrading a member. Two helpers fill in
 * the shared fields, so an entry names just its title, its page with the query, and what differs.
 */
import type { Area, Sample } from '../../area.ts'

const signIn = (title: string, page: string): Sample => ({
  title,
  address: `/member/${page}`,
  as: 'visitor',
  view: 'loginScreen',
})

/**
 * more is spread last, so an entry can replace the default as or prepare; the last three entries
 * do so with as.
 */
const upgrade = (title: string, page: string, more?: Partial<Sample>): Sample => ({
  title: `升級：${title}`,
  address: `/member/upgrade/${page}`,
  as: 'yating',
  prepare: 'upgradeStarted',
  ...more,
})

const newPhone = 'phoneNumber=0900555666'
const knownPhone = 'phoneNumber=0933667788'

export default {
  title: '註冊、登入與會員升級',
  samples: [
    signIn('登入', 'memberLogin'),
    signIn('用驗證碼登入', 'guestMemberLogin?phoneNumber=0966012012'),
    signIn('註冊', `memberSignUp?${newPhone}`),
    signIn('忘記密碼', `forgetPassword?${knownPhone}`),
    upgrade('連結手機號碼', 'linkPhone'),
    upgrade('登入手機帳號', `phoneMemberLogin?${knownPhone}`),
    upgrade('驗證新的號碼', `validPhone?${newPhone}`),
    upgrade('設定密碼', `link3rdPhoneSignUp?${newPhone}`, { prepare: 'upgradePhoneVerified' }),
    upgrade('忘記密碼，驗證號碼', `forgetPasswordStepSecond?${knownPhone}`),
    upgrade('忘記密碼，設定新密碼', `forgetPasswordStepThird?${knownPhone}`, { prepare: 'upgradePhoneVerified' }),
    upgrade('確認手機會員的資料', 'validMemberUpgrade', { as: 'meiling' }),
    upgrade('確認新帳號的資料', 'syncMemberInfoFirst', { as: 'meiling' }),
    upgrade('確認合併後的資料', 'syncMemberInfoSecond', { as: 'meiling' }),
  ],
} satisfies Area
