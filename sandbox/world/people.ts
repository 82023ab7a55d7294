import welcome from '../welcome.json' with { type: 'json' }
import { accountOfYijun, newAccount, type Account } from './accounts.ts'
import { linkOfJiahao, linkOfYijun, type SocialLink } from './socialLinks.ts'

/** How a person signs in; the hosts' own numbers. */
export const loginTypes = { visitor: 0, google: 1, facebook: 2, phone: 3, apple: 4 } as const

export interface Person {
  id: string
  name: string
  /** What makes this person useful for trying things out. */
  about: string
  loginType: (typeof loginTypes)[keyof typeof loginTypes]
  /** Number of the phone account; empty for older social accounts. */
  phone: string
  /** Contact number that was verified by SMS, where it isn't the account's own. */
  verifiedPhone?: string
  /** Empty for guests, who sign in with an SMS code. */
  password: string
  email: string
  /** Null until the address is verified. */
  mailNotify: boolean | null
  birthday: string
  gender: 'male' | 'female' | 'other' | ''
  height: number | null
  /** URL of the uploaded profile picture. */
  picture?: string
  referralCode: string
  /** The name on parcels; empty until the member sets it. */
  postalName: string
  postalPrivate: boolean
  /** 1 not set, 2 set, 3 no longer valid. */
  pinStatus: 1 | 2 | 3
  /** Whether the account has moved to a phone number; null if it isn't asked to. */
  transferEnded: boolean | null
  /** The gift for that move. */
  giftReceived: boolean
  unread: { committee: boolean }
  account: Account
  socialLinks: SocialLink[]
}

const resident = {
  loginType: loginTypes.phone,
  phone: '',
  password: welcome.password,
  email: '',
  mailNotify: null,
  birthday: '0001-01-01 00:00:00',
  gender: '',
  height: null,
  postalName: '',
  postalPrivate: false,
  pinStatus: 1,
  transferEnded: true,
  giftReceived: true,
  unread: { committee: false },
  account: newAccount,
  socialLinks: [],
} satisfies Partial<Person>

const people: Person[] = [
  {
    ...resident,
    id: 'yijun',
    name: '林怡君',
    about: '會員，在兩個社區有三戶，交易 PIN 碼 285091',
    phone: welcome.phone,
    email: 'yijun.lin@example.com',
    mailNotify: true,
    birthday: '1988-05-17 00:00:00',
    gender: 'female',
    height: 163,
    referralCode: 'YJ5178D',
    postalPrivate: true,
    pinStatus: 2,
    unread: { committee: true },
    account: accountOfYijun,
    socialLinks: [linkOfYijun],
  },
  {
    ...resident,
    id: 'zhihao',
    name: '張志豪',
    about: '會員，怡君的先生，有未填資料的遊戲獎品',
    phone: '0912345679',
    birthday: '1986-11-02 00:00:00',
    gender: 'male',
    referralCode: 'ZH1102D',
  },
  {
    ...resident,
    id: 'meiling',
    name: '陳美玲',
    about: '會員，怡君的母親，個人資料還沒填完',
    phone: '0922113355',
    referralCode: 'ML3355D',
    transferEnded: false,
    giftReceived: false,
  },
  {
    ...resident,
    id: 'jiahao',
    name: '許家豪',
    about: '會員，怡君的鄰居',
    phone: '0933667788',
    email: 'jiahao.hsu@example.com',
    mailNotify: false,
    birthday: '1992-02-29 00:00:00',
    gender: 'male',
    referralCode: 'JH0229D',
    socialLinks: [linkOfJiahao],
  },
  {
    ...resident,
    id: 'zhiming',
    name: '陳志明',
    about: '會員，只住在試辦社區',
    phone: '0955200300',
    birthday: '1979-08-08 00:00:00',
    gender: 'male',
    referralCode: 'ZM0808D',
  },
  {
    ...resident,
    id: 'shufen',
    name: '王淑芬',
    about: '還沒設定密碼的會員，用簡訊驗證碼登入',
    phone: '0966012012',
    password: '',
    giftReceived: false,
    referralCode: 'SF2012D',
  },
  {
    ...resident,
    id: 'yating',
    name: '張雅婷',
    about: '舊的 Google 會員，還沒升級成手機會員',
    loginType: loginTypes.google,
    password: '',
    email: 'yating.chang@example.com',
    birthday: '1995-12-25 00:00:00',
    gender: 'female',
    referralCode: 'YT1225D',
    transferEnded: false,
    giftReceived: false,
  },
  {
    ...resident,
    id: 'jianhong',
    name: '李建宏',
    about: '舊的 Google 會員，手機號碼已經驗證過',
    loginType: loginTypes.google,
    verifiedPhone: '0977456456',
    password: '',
    email: 'jianhong.li@example.com',
    birthday: '1984-03-09 00:00:00',
    gender: 'male',
    referralCode: 'JH0309D',
    transferEnded: false,
    giftReceived: false,
  },
]

export const createPeople = () => people.map((person) => structuredClone({ ...person, postalName: person.name }))

type NewPerson = Pick<Person, 'id' | 'name' | 'about' | 'phone' | 'password' | 'referralCode'> & Partial<Person>

export const createPerson = (about: NewPerson) => structuredClone<Person>({ ...resident, ...about })

export const isGuest = ({ loginType, password }: Person) => loginType === loginTypes.phone && !password

/** The member profile in the hosts' own fields. */
export const personalInfo = (person: Person) => ({
  Name: person.name,
  Phone: person.verifiedPhone ?? person.phone,
  PhoneAccount: person.phone,
  CountryCode: person.phone && '+886',
  HasValidationPhone: (person.verifiedPhone ?? person.phone) !== '',
  Email: person.email,
  MailNotify: person.mailNotify,
  Birthday: person.birthday,
  Gender: person.gender,
  Height: person.height,
  Pic: person.picture ?? '',
  PostalName: person.postalName,
  IsPrivacy: person.postalPrivate,
  ReferralCode: person.referralCode,
  IsReceivedGift: person.giftReceived,
  TransactionPinStatus: person.pinStatus,
  IsServiceAccountTransferEnd: person.transferEnded,
})
