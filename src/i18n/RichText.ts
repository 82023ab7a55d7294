import { defineComponent, h } from 'vue'
import { t } from './messages'

/** A catalogue text whose `{name}`s are filled by the slots of the same names: links, bold numbers. */
export const RichText = defineComponent({
  props: {
    path: { type: String, required: true },
    tag: { type: String, default: 'span' },
  },
  setup: (props, { slots }) => {
    return () =>
      h(
        props.tag,
        t(props.path)
          .split(/({[^{}]+})/)
          .map((piece) => slots[piece.slice(1, -1)]?.() ?? piece),
      )
  },
})
