import { defineComponent, h } from 'vue'

/** Fills a text's `{name}` placeholders with the slots of the same names: `<rich-text :text="t('…')">`. */
export const RichText = defineComponent({
  props: {
    text: { type: String, required: true },
    tag: { type: String, default: 'span' },
  },
  setup: (props, { slots }) => {
    return () =>
      h(
        props.tag,
        props.text.split(/({[^{}]+})/).map((piece) => slots[piece.slice(1, -1)]?.() ?? piece),
      )
  },
})
