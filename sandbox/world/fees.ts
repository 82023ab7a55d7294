/** What is charged when the courier has to meet the resident. No item of a service has one of these ids. */
export const feeOptions = [
  { PriceId: 901, PriceName: '專人聯繫收件', Price: 50 },
  { PriceId: 902, PriceName: '到府聯繫取件', Price: 60 },
]
