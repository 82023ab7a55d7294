import { watch, type Ref } from 'vue'

/** Grows a text area with its text on older iPhones, which lack `field-sizing: content`. */
export function useGrowingTextArea(area: Readonly<Ref<HTMLTextAreaElement | null>>, text: Ref<unknown>) {
  function fitHeight() {
    if (!area.value || CSS.supports('field-sizing', 'content')) return
    area.value.style.height = ''
    area.value.style.height = `${area.value.scrollHeight}px`
  }
  watch([text, area], fitHeight, { flush: 'post' })
}
