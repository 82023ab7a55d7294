/** How the bill of a charge is settled. */
const paid = 10
const waived = 11
const withManagementFee = 12

export const isPaid = (status?: number | null) => status === paid
export const isWithManagementFee = (status?: number | null) => status === withManagementFee
export const isSettled = (status?: number | null) => [paid, waived, withManagementFee].includes(status ?? 0)
