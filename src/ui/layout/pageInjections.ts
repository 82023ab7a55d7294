import type { InjectionKey, Ref } from 'vue'

/** Provided by the app frame: goes one step back in the view that contains the element. */
export const goBackFrom: InjectionKey<(element: Element) => void> = Symbol('goBackFrom')

/**
 * Provided by `AppPage`: false from `page:afterin` until `page:beforeout`, otherwise true. It is also true below an alarm,
 * as the app frame tells by the same key.
 */
export const pageCovered: InjectionKey<Readonly<Ref<boolean>>> = Symbol('pageCovered')
