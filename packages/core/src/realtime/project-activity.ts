import { invalidateProjectActivity } from '../projects/refreshes.ts'
import type { Sync } from './family.ts'

/** Feeds are long, and nobody waits for their last line. */
export function refreshProjectActivityLater({ cache, later }: Sync, ws: string): void {
  later(`project activity ${ws}`, { wait: 1000, longest: 3000 }, () => invalidateProjectActivity(cache, ws))
}
