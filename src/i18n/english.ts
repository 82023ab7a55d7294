import type { Catalogue } from './catalogue'

/** Every feature's en.json, as one file that loads only when English is chosen. */
export default Object.values(import.meta.glob<Catalogue>('/src/**/en.json', { eager: true, import: 'default' }))
