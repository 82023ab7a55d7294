/** The `process_id` of a consultation that has ended; 1 is looking for a vendor, 2 is in service. */
export const ended = 3
export const matching = 1
