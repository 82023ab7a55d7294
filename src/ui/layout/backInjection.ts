import type { InjectionKey } from 'vue'

/** Provided by the app frame: goes one step back in the view that contains the element. */
export const goBackFrom: InjectionKey<(element: Element) => void> = Symbol('goBackFrom')
