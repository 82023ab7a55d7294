interface Invoices {
  /** 1 personal, 2 company, 3 donation, 4 mobile barcode */
  DefaultInvoiceType: number | null
  Personal: object | null
  Company: object | null
  Donate: object | null
  Carrier: object | null
}

/** What a member keeps in the account, in the hosts' own fields. */
export interface Account {
  addresses: ({ Id: number } & Record<string, unknown>)[]
  invoices: Invoices
  /** Lists under names that the app gives them. */
  frequentlyUsed: Record<string, unknown>
  sharing: Record<string, unknown>
  adSwitches: { HideOfficialActivity: boolean; HideUserInterface: boolean }
  /** Empty until it is set. */
  pin: string
  /** Checks the code that was sent for another PIN. */
  pinCode: string
  wrongPins: number
}

export const newAccount: Account = {
  addresses: [],
  invoices: { DefaultInvoiceType: null, Personal: null, Company: null, Donate: null, Carrier: null },
  frequentlyUsed: {},
  sharing: {
    HideMemberInformation: false,
    FloorTagNotificationEnabled: true,
    ReplyNotificationEnabled: true,
    ReactNotificationEnabled: true,
  },
  adSwitches: { HideOfficialActivity: false, HideUserInterface: false },
  pin: '',
  pinCode: '',
  wrongPins: 0,
}

export const accountOfYijun: Account = {
  ...newAccount,
  addresses: [
    {
      Id: 1,
      Name: '林怡君',
      Phone: '0912345678',
      PostNumber: '220',
      City: '新北市',
      Area: '板橋區',
      Address: '文化路二段 88 號 12 樓之 3',
      IsDefault: 1,
    },
  ],
  invoices: { ...newAccount.invoices, DefaultInvoiceType: 4, Carrier: { Code: '/YJ5.178' } },
  pin: '285091',
}
