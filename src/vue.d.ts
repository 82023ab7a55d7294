import 'vue'

/** What every component passes on to its root element. */
declare module 'vue' {
  interface AllowedComponentProps {
    id?: string
    title?: string
    role?: string
    tabindex?: string
    inert?: boolean
    onClick?: (event: MouseEvent) => void
    onKeydown?: (event: KeyboardEvent) => void
    onScroll?: (event: Event) => void
  }
}
