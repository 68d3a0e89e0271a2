import { isRecord } from '@quorvel/core/lib/is-record.ts'
import { createLogger } from '@quorvel/core/logger.ts'
import type { StorageAdapter } from '@quorvel/core/types/client.ts'
import type { StoredRecord } from './stored-values.ts'

type Groups = StoredRecord

interface Envelope {
  state: StoredRecord & { byWorkspace: Groups }
  version: unknown
}

const logger = createLogger('tab-store')

function parseEnvelope(text: string | null): Envelope | undefined {
  try {
    const value: unknown = JSON.parse(text || 'null')
    const isEnvelope = isRecord(value) && isRecord(value['state']) && isRecord(value['state']['byWorkspace'])
    return isEnvelope ? (value as unknown as Envelope) : undefined
  } catch {
    return undefined
  }
}

const snapshotGroups = (groups: Groups): Map<string, string> =>
  new Map(Object.entries(groups).map(([slug, group]) => [slug, JSON.stringify(group)]))

const own = (groups: Groups, slug: string) => (Object.hasOwn(groups, slug) ? groups[slug] : undefined)

/** A group that this window changed or removed since its last write is taken from it; all others are as another window left them. */
export function mergeTabGroups(ours: Groups, stored: Groups, baseline: ReadonlyMap<string, string>): Groups {
  const slugs = new Set([...Object.keys(ours), ...Object.keys(stored)])
  const merged = [...slugs].map((slug) => {
    const mine = own(ours, slug)
    const isChanged = JSON.stringify(mine) !== baseline.get(slug)
    return [slug, isChanged ? mine : own(stored, slug)] as const
  })
  return Object.fromEntries(merged.filter(([, group]) => group !== undefined))
}

/**
 * The one place in which all windows keep their tabs. Each window knows the current tabs only of the workspace that it shows, so a
 * write puts the groups together instead of replacing what other windows stored.
 */
export function createWindowTabStorage(storage: StorageAdapter) {
  let baseline: ReadonlyMap<string, string> | undefined

  function merged(next: Envelope, name: string): string | undefined {
    const { byWorkspace, activeWorkspaceSlug } = next.state
    // After a sign-out nothing may stay, whichever window it came from.
    const isEmpty = (activeWorkspaceSlug ?? null) === null && Object.keys(byWorkspace).length === 0
    const stored = baseline && !isEmpty ? parseEnvelope(storage.getItem(name)) : undefined
    if (!baseline || stored?.version !== next.version || !stored) return undefined
    const groups = mergeTabGroups(byWorkspace, stored.state.byWorkspace, baseline)
    return JSON.stringify({ ...next, state: { ...next.state, byWorkspace: groups } })
  }

  return {
    getItem: (name: string) => storage.getItem(name),
    removeItem: (name: string) => storage.removeItem(name),
    setItem(name: string, value: string): void {
      const next = parseEnvelope(value)
      try {
        storage.setItem(name, (next && merged(next, name)) ?? value)
      } catch (error) {
        // Without room the tabs live on in this window. The baseline stays, so that the next write still counts them as changed.
        logger.warn('the tabs could not be stored', error)
        return
      }
      if (next) baseline = snapshotGroups(next.state.byWorkspace)
    },
    /** What this window starts from, in stored form. Without it the first write would replace what others stored meanwhile. */
    setBaseline(byWorkspace: Groups): void {
      baseline = snapshotGroups(byWorkspace)
    },
    readStoredGroup(name: string, slug: string): unknown {
      const stored = parseEnvelope(storage.getItem(name))
      return stored && own(stored.state.byWorkspace, slug)
    },
  }
}
