/*
 * Bundles the French JSON files and merges them by namespace folder.
 */
import { joinFragments } from './join-fragments.ts'

export default joinFragments(import.meta.glob('./fr/*/*.json', { eager: true, import: 'default' }))
