import { shallowRef } from 'vue'

/** Set while the person reads why the phone is about to ask for a permission; ends the explanation. */
export const simQuestion = shallowRef<(() => void) | null>(null)

export async function showSimPermissionPopup() {
  await new Promise<void>((resolve) => (simQuestion.value = resolve))
  simQuestion.value = null
}
