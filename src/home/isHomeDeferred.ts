import { ref } from 'vue'

/** Local builds only: true while a sample address in the URL opens another page, so that the home page loads nothing. */
export const isHomeDeferred = ref(import.meta.env.VITE_MODE === 'local' && /^#\/./.test(location.hash))
