import { createSharedInterval } from '../lib/shared-interval.ts'

/**
 * Calls the listener twice a minute. A runtime that goes offline sends no event, so the presence of its agents must be
 * recomputed regularly.
 */
export const subscribeToPresenceTick = createSharedInterval(30_000)
