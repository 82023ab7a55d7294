/*
 * Merges the JSON files in the `en` folder into one catalogue as the module loads.
 */
import { assemble } from './assemble'

export default assemble(import.meta.glob('./en/*.json', { eager: true, import: 'default' }))
