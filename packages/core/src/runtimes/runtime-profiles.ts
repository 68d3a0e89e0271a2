/*
 * Loads a workspace's custom runtime profiles and combines such a list with the fixed built-in
 * types into one catalog. Loading and ordering are separate: the query returns the list as the API
 * gives it, and `buildRuntimeCatalog` is a pure function over it. Both kinds of entry carry
 * `protocolFamily`.
 */
import { queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import type { RuntimeProfile } from '../api/endpoints/runtimes.ts'
import { withoutEvents } from '../cache/without-events.ts'
import { runtimeProfileKeys } from './keys.ts'
import { providerDisplayName } from './provider-names.ts'

/** The workspace's custom runtime profiles. */
export const runtimeProfileListOptions = (ws: string) =>
  queryOptions({
    queryKey: runtimeProfileKeys.all(ws),
    // An empty `ws` disables the query, so no automatic request goes out without a workspace.
    queryFn: () => api.listRuntimeProfiles(ws),
    enabled: ws !== '',
    ...withoutEvents,
  })

/** Provider ids that a custom profile can be based on, in display order. */
export const RUNTIME_TYPES: readonly string[] = [
  'claude',
  'codex',
  'opencode',
  'copilot',
  'cursor',
  'qwen',
  'kimi',
  'qoder',
  'openclaw',
  'hermes',
  'codebuddy',
  'antigravity',
  'kiro',
  'grok',
  'traecli',
  'pi',
  'omp',
  'zcode',
  'zeroclaw',
  'qwenpaw',
  'reasonix',
  'deveco',
  'codearts',
  'mcode',
  'muse',
  'dsh',
  'dim',
]

export const runtimeTypeLabel = (type: string): string => providerDisplayName(type)

export const profileRuntimeType = ({ protocol_family }: Pick<RuntimeProfile, 'protocol_family'>): string =>
  protocol_family

/**
 * `kind` tells the variants apart; only a custom entry has a `profile` to read.
 */
export type RuntimeCatalogEntry =
  | { kind: 'custom'; id: string; protocolFamily: string; profile: RuntimeProfile }
  | { kind: 'builtin'; id: string; protocolFamily: string }

export interface RuntimeCatalog {
  customs: Extract<RuntimeCatalogEntry, { kind: 'custom' }>[]
  builtins: Extract<RuntimeCatalogEntry, { kind: 'builtin' }>[]
}

/**
 * Without `|| 0` an unreadable date would give NaN, which the comparator below would treat as a
 * tie, making the order inconsistent.
 */
const changedAt = ({ updated_at }: RuntimeProfile) => Date.parse(updated_at) || 0

/** Sorts profiles by enabled, last change, then name, and adds the built-in types. */
export function buildRuntimeCatalog(profiles: readonly RuntimeProfile[]): RuntimeCatalog {
  // `toSorted` returns a copy, so the caller's array keeps its order. Each `||` moves on to the
  // next criterion only when the previous difference is 0.
  const ordered = profiles.toSorted(
    (a, b) =>
      Number(b.enabled) - Number(a.enabled) ||
      changedAt(b) - changedAt(a) ||
      a.display_name.localeCompare(b.display_name, undefined, { sensitivity: 'base' }),
  )
  return {
    customs: ordered.map((profile) => ({
      kind: 'custom',
      id: profile.id,
      protocolFamily: profileRuntimeType(profile),
      profile,
    })),
    builtins: RUNTIME_TYPES.map((type) => ({ kind: 'builtin', id: `builtin:${type}`, protocolFamily: type })),
  }
}
