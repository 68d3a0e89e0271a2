import type { AgentRuntime } from '../types/runtime.ts'

const CAPABILITY = 'local-worktree-v1'

/**
 * Whether a machine supports separate worktrees for each run. Only its newest runtime is checked, because an older one
 * may have outdated data from a previous version of the daemon.
 */
export function runtimeAdvertisesLocalWorktree(
  runtimes: readonly Pick<AgentRuntime, 'daemon_id' | 'last_seen_at' | 'metadata'>[],
  daemonId: string | null | undefined,
): boolean {
  if (!daemonId) return false
  const newest = runtimes
    .filter(({ daemon_id }) => daemon_id === daemonId)
    .reduce<(typeof runtimes)[number] | undefined>(
      (latest, next) => (latest && (next.last_seen_at ?? '') <= (latest.last_seen_at ?? '') ? latest : next),
      undefined,
    )
  const capabilities = newest?.metadata?.['capabilities']
  return Array.isArray(capabilities) && capabilities.includes(CAPABILITY)
}
