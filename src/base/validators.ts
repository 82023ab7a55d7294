const digits = /^[0-9]+$/
const lettersAndDigits = /^[A-Za-z0-9]+$/
const nameOrAddress =
  /^[\u4e00-\u9fa5A-Za-z0-9\uff21-\uff3a\uff41-\uff5a\uff10-\uff19 \-_/,()\uff0d\uff3f\uff0f\uff0c\uff08\uff09]+$/
const email = /^([\w-]+(?:\.[\w-]+)*)@((?:[\w-]+\.)*\w[\w-]{0,66})\.([a-z]{2,6}(?:\.[a-z]{2})?)$/i
const mobileNumber = /^(886)?0?9\d{8}$/
const carrier = /^\/[^/\u4e00-\u9fa5\u3105-\u3129\u02ca\u02c7\u02cb\u02d9]{7}$/

export const $checkNumber = (text: string) => digits.test(text)

/** Letters and digits only: for passwords and verification codes. */
export const $checkCNWord = (text: string) => lettersAndDigits.test(text)

/** For contact names and postal addresses. */
export const $checkNoSpecialLetter = (text: string) => nameOrAddress.test(text)

export const $validateEmail = (text: string) => email.test(text)

export const $validPhoneNumber = (text: string) => mobileNumber.test(text)

/** Checks an e-invoice carrier (mobile barcode). */
export const $checkCarrierFormat = (text: string) => carrier.test(text)

export function $checkTaxIdNumber(text: string) {
  if (!/^\d{8}$/.test(text)) return false
  const weights = [1, 2, 1, 2, 1, 2, 4, 1]
  const total = weights.reduce((sum, weight, position) => {
    const product = weight * Number(text[position])
    return sum + Math.floor(product / 10) + (product % 10)
  }, 0)
  // If the seventh digit is 7, its product is 28 with digit sum 10, which the checksum rule lets count as 1 or 0.
  return text[6] === '7' ? [1, 0].some((value) => (total - 10 + value) % 5 === 0) : total % 5 === 0
}

export function $isJson(text: string) {
  try {
    JSON.parse(text)
    return true
  } catch {
    return false
  }
}
