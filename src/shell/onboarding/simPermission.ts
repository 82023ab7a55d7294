import { shallowRef } from 'vue'

/** Set while the explanation for the SIM permission is showing; call it to close the explanation. */
export const simQuestion = shallowRef<(() => void) | null>(null)

export async function showSimPermissionPopup() {
  await new Promise<void>((resolve) => (simQuestion.value = resolve))
  simQuestion.value = null
}
