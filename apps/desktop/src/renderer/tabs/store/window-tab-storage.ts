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

const ownProperty = (groups: Groups, slug: string) => (Object.hasOwn(groups, slug) ? groups[slug] : undefined)

/** Takes the groups that this window has changed since its last write, and all others as they are stored. */
export function mergeTabGroups(ours: Groups, stored: Groups, baseline: ReadonlyMap<string, string>): Groups {
  const slugs = new Set([...Object.keys(ours), ...Object.keys(stored)])
  const merged = [...slugs].map((slug) => {
    const mine = ownProperty(ours, slug)
    const isChanged = JSON.stringify(mine) !== baseline.get(slug)
    return [slug, isChanged ? mine : ownProperty(stored, slug)] as const
  })
  return Object.fromEntries(merged.filter(([, group]) => group !== undefined))
}

/**
 * The storage that all windows share for their tabs. Each window keeps only its own workspace's tabs up to date,
 * so a write merges the groups instead of replacing those of other windows.
 */
export function createWindowTabStorage(storage: StorageAdapter) {
  let baseline: ReadonlyMap<string, string> | undefined

  function merged(next: Envelope, name: string): string | undefined {
    const { byWorkspace, activeWorkspaceSlug } = next.state
    // After a sign-out nothing is merged, so that all stored tabs are removed.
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
        // If the storage is full, the tabs remain in this window's memory. The baseline stays, so that the next write
        // still includes the changes.
        logger.warn('the tabs could not be stored', error)
        return
      }
      if (next) baseline = snapshotGroups(next.state.byWorkspace)
    },
    /**
     * Sets the groups that this window has loaded. Without them, the first write would overwrite newer groups of
     * other windows.
     */
    setBaseline(byWorkspace: Groups): void {
      baseline = snapshotGroups(byWorkspace)
    },
    readStoredGroup(name: string, slug: string): unknown {
      const stored = parseEnvelope(storage.getItem(name))
      return stored && ownProperty(stored.state.byWorkspace, slug)
    },
  }
}
