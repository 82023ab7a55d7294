import { $fullChar2halfChar, $ValidateCNWord } from '@/base/formats'

/** Cleans a typed code of up to six capital letters and digits, as lockers and chargers have it. */
export const cleanShortCode = (text: string) => $ValidateCNWord($fullChar2halfChar(text)).toUpperCase().slice(0, 6)
