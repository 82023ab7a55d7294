import type { Catalogue } from './catalogue'

/** The en.json of every feature, bundled into one file that loads only when English is chosen. */
export default Object.values(import.meta.glob<Catalogue>('/src/**/en.json', { eager: true, import: 'default' }))
