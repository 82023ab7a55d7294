// What is charged when the courier has to meet the resident. No item of a service has one of these ids.

export const contactFee = { PriceId: 901, PriceName: '電聯服務費', Price: 50 }

export const pickupFees = {
  paid: { PriceId: 902, PriceName: '電聯收件服務費', Price: 60 },
  free: { PriceId: 903, PriceName: '電聯收件', Price: 0 },
}

export const feeOptions = [contactFee, ...Object.values(pickupFees)]
