/*
 * Bundles the Simplified Chinese JSON files and merges them by namespace folder.
 */
import { joinFragments } from './join-fragments.ts'

export default joinFragments(import.meta.glob('./zh-Hans/*/*.json', { eager: true, import: 'default' }))
