import { invalidateProjectActivity } from '../projects/refreshes.ts'
import type { Sync } from './family.ts'

/**
 * Refetches the activity of projects after a delay, because the feeds are long and need not be up to date immediately.
 */
export function scheduleProjectActivityRefresh({ cache, later }: Sync, ws: string): void {
  later(`project activity ${ws}`, { wait: 1000, longest: 3000 }, () => invalidateProjectActivity(cache, ws))
}
