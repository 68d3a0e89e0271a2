/*
 * Bundles the Korean JSON files and merges them by namespace folder.
 */
import { joinFragments } from './join-fragments.ts'

export default joinFragments(import.meta.glob('./ko/*/*.json', { eager: true, import: 'default' }))
