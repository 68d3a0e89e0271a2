/*
 * Bundles the English JSON files and merges them by namespace folder.
 */
import { joinFragments } from './join-fragments.ts'

export default joinFragments(import.meta.glob('./en/*/*.json', { eager: true, import: 'default' }))
