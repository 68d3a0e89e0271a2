import type { RuntimeProfile } from '../api/endpoints/runtimes.ts'
import type { AgentRuntime } from '../types/runtime.ts'

// A custom runtime exists on the server once its machine's daemon has registered it. Until then a stand-in shows its profile.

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

/** An unreadable time counts as long ago. */
export const pendingProfileEntry = (profile: RuntimeProfile): PendingProfileEntry => ({
  profile,
  createdAt: Date.parse(profile.created_at) || 0,
})

/** Stays the same while the profile is pending, and no registered runtime has such an id. */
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

/** A machine's runtimes, followed by the profiles that its daemon has yet to register. */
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

/** For a workspace without any machine that could register them: all of its profiles. */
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

/** Why the daemon could not register the runtime, as when its command is not on the machine. */
export const customRuntimeRegistrationFailure = (runtime: Reported): string | undefined =>
  textIn(runtime, 'registration_error')

export const pendingRuntimeCommandName = (runtime: Reported): string | undefined => textIn(runtime, 'command_name')

/** Daemons look for new profiles every few seconds, so after this something is wrong. */
const PENDING_RUNTIME_WARNING_MS = 2 * 60_000

/** `now` in milliseconds. */
export function isPendingCustomRuntimeWarning(runtime: Reported, now: number): boolean {
  if (!isPendingCustomRuntime(runtime)) return false
  const since = Date.parse(textIn(runtime, 'pending_since') ?? '')
  return Number.isFinite(since) && now - since >= PENDING_RUNTIME_WARNING_MS
}
