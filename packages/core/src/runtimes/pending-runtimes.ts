import type { RuntimeProfile } from '../api/endpoints/runtimes.ts'
import type { AgentRuntime } from '../types/runtime.ts'

// The server has no runtime for a custom profile until the machine's daemon registers it. Until then, lists show a
// placeholder that the functions below create.

export interface PendingProfileEntry {
  profile: RuntimeProfile
  /** In milliseconds. */
  createdAt: number
}

interface PendingRuntimeContext {
  ownerId?: string | null
  localDaemonId?: string | null
  localMachineName?: string | null
  fallbackMachineName?: string | null
}

/** An invalid creation time becomes 0, so that the warning is shown immediately. */
export const pendingProfileEntry = (profile: RuntimeProfile): PendingProfileEntry => ({
  profile,
  createdAt: Date.parse(profile.created_at) || 0,
})

/** Stable across renders, because lists use it as the row key. */
export const pendingRuntimeId = (profileId: string): string => `pending-runtime:${profileId}`

export function pendingRuntimeFromProfile(
  { profile, createdAt }: PendingProfileEntry,
  { ownerId, localDaemonId, localMachineName, fallbackMachineName }: PendingRuntimeContext = {},
): AgentRuntime {
  const machineName = localMachineName?.trim() || fallbackMachineName?.trim() || 'Pending custom runtimes'
  const since = new Date(createdAt).toISOString()
  return {
    id: pendingRuntimeId(profile.id),
    workspace_id: profile.workspace_id,
    daemon_id: localDaemonId ?? null,
    name: `${profile.display_name} (${machineName})`,
    runtime_mode: 'local',
    provider: profile.protocol_family,
    launch_header: profile.protocol_family,
    status: 'offline',
    device_info: machineName,
    metadata: {
      pending_custom_runtime: true,
      runtime_profile_id: profile.id,
      runtime_profile_enabled: profile.enabled,
      command_name: profile.command_name,
      pending_since: since,
    },
    owner_id: ownerId ?? profile.created_by ?? null,
    visibility: 'private',
    profile_id: profile.id,
    last_seen_at: since,
    created_at: since,
    updated_at: since,
  }
}

/** Appends a pending runtime for each profile that the machine's daemon hasn't registered yet. */
export function pendingRuntimesForProfiles(
  entries: readonly PendingProfileEntry[],
  runtimes: readonly AgentRuntime[],
  context: PendingRuntimeContext,
): readonly AgentRuntime[] {
  if (entries.length === 0) return runtimes
  const registered = new Set(runtimes.map(({ profile_id }) => profile_id))
  const pending = entries.filter(
    ({ profile }) =>
      Boolean(context.localDaemonId) && profile.daemon_id === context.localDaemonId && !registered.has(profile.id),
  )
  return [...runtimes, ...pending.map((entry) => pendingRuntimeFromProfile(entry, context))]
}

/** Pending runtimes for a workspace that has no machine yet. */
export const unassignedPendingRuntimes = (profiles: readonly RuntimeProfile[]): AgentRuntime[] =>
  profiles.map((profile) =>
    pendingRuntimeFromProfile(pendingProfileEntry(profile), { fallbackMachineName: 'Unassigned' }),
  )

type Reported = Pick<AgentRuntime, 'metadata'>

export const isPendingCustomRuntime = ({ metadata }: Reported): boolean => metadata?.['pending_custom_runtime'] === true

export const isDisabledCustomRuntime = ({ metadata }: Reported): boolean =>
  metadata?.['runtime_profile_enabled'] === false

const textIn = ({ metadata }: Reported, key: string): string | undefined => {
  const value = metadata?.[key]
  return (typeof value === 'string' && value.trim()) || undefined
}

/** The daemon's error message, for example when the command isn't installed. */
export const customRuntimeRegistrationFailure = (runtime: Reported): string | undefined =>
  textIn(runtime, 'registration_error')

export const pendingRuntimeCommandName = (runtime: Reported): string | undefined => textIn(runtime, 'command_name')

/** Daemons poll for new profiles every few seconds, so a longer wait means something is wrong. */
const PENDING_RUNTIME_WARNING_MS = 2 * 60_000

/** Whether a runtime has been pending for so long that something is probably wrong. `now` is in milliseconds. */
export function isPendingCustomRuntimeWarning(runtime: Reported, now: number): boolean {
  if (!isPendingCustomRuntime(runtime)) return false
  const since = Date.parse(textIn(runtime, 'pending_since') ?? '')
  return Number.isFinite(since) && now - since >= PENDING_RUNTIME_WARNING_MS
}
