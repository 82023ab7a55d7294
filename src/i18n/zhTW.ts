/*
 * Merges the JSON files in the `zhTW` folder into one catalogue as the module loads.
 */
import { assemble } from './assemble'

export default assemble(import.meta.glob('./zhTW/*.json', { eager: true, import: 'default' }))
