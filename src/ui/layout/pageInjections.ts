import type { InjectionKey, Ref } from 'vue'

/** Provided by the app frame: goes one step back in the view that contains the element. */
export const goBackFrom: InjectionKey<(element: Element) => void> = Symbol('goBackFrom')

/** Provided by `AppPage`: false only from the moment the page has arrived until it is left. */
export const pageCovered: InjectionKey<Ref<boolean>> = Symbol('pageCovered')
