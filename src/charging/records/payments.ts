import { ref } from 'vue'

/** Counts the payments that may have changed a bill, so that an open list of records reloads. */
export const paymentCount = ref(0)
