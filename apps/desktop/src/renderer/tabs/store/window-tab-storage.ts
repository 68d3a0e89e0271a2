import { isRecord, recordOf } from '@quorvel/core/lib/is-record.ts'
import { createLogger } from '@quorvel/core/logger.ts'
import type { StorageAdapter } from '@quorvel/core/types/client.ts'
import { createJSONStorage, type PersistStorage } from 'zustand/middleware'
import { persistedGroup } from './stored-tabs.ts'
import type { TabGroup, TabState } from './tab-types.ts'

/** The part of the state that is stored. */
export type PersistedTabs = Pick<TabState, 'activeWorkspaceSlug' | 'byWorkspace'>
/** The tabs of each workspace, as JSON. */
type GroupTexts = ReadonlyMap<string, string>

const logger = createLogger('tab-store')

/** Groups never change in place, so a change of one tab converts only its own group. */
const textByGroup = new WeakMap<TabGroup, string>()
function textOf(group: TabGroup): string {
  const text = textByGroup.get(group) ?? JSON.stringify(persistedGroup(group))
  textByGroup.set(group, text)
  return text
}

const textsOf = (groups: TabState['byWorkspace']): GroupTexts =>
  new Map(Object.entries(groups).map(([slug, group]) => [slug, textOf(group)]))

/** Returns undefined if the text was stored by another version or is broken. */
function parseGroups(text: string | null, version: unknown): GroupTexts | undefined {
  try {
    const envelope = recordOf(JSON.parse(text || 'null'))
    const { byWorkspace } = recordOf(envelope['state'])
    if (envelope['version'] !== version || !isRecord(byWorkspace)) return undefined
    return new Map(Object.entries(byWorkspace).map(([slug, group]) => [slug, JSON.stringify(group)]))
  } catch {
    return undefined
  }
}

/** Takes the groups that this window has changed since its last write, and all others as they are stored. */
function mergeTabGroups(ours: GroupTexts, stored: GroupTexts, baseline: GroupTexts): GroupTexts {
  const merged = new Map<string, string>()
  for (const slug of new Set([...ours.keys(), ...stored.keys()])) {
    const mine = ours.get(slug)
    const text = mine === baseline.get(slug) ? stored.get(slug) : mine
    if (text !== undefined) merged.set(slug, text)
  }
  return merged
}

/**
 * The storage that all windows share for their tabs. Each window keeps only its own workspace's tabs up to date,
 * so a write merges the groups instead of replacing those of other windows.
 */
export function createWindowTabStorage(storage: StorageAdapter, name: string, version: number) {
  let baseline: GroupTexts | undefined
  let last: { text: string | null; groups: GroupTexts | undefined } | undefined

  /** Parses the stored groups only if another window has written them. */
  function readGroups(): GroupTexts | undefined {
    const text = storage.getItem(name)
    if (last?.text !== text) last = { text, groups: parseGroups(text, version) }
    return last.groups
  }

  const persistStorage: PersistStorage<PersistedTabs> = {
    ...createJSONStorage<PersistedTabs>(() => storage)!,
    setItem(_name, { state: { activeWorkspaceSlug, byWorkspace } }) {
      const ours = textsOf(byWorkspace)
      // After a sign-out nothing is merged, so that all stored tabs are removed.
      const isEmpty = activeWorkspaceSlug === null && ours.size === 0
      const stored = baseline && !isEmpty ? readGroups() : undefined
      const groups = baseline && stored ? mergeTabGroups(ours, stored, baseline) : ours
      const entries = [...groups].map(([slug, group]) => `${JSON.stringify(slug)}:${group}`).join()
      const text = `{"state":{"activeWorkspaceSlug":${JSON.stringify(activeWorkspaceSlug)},"byWorkspace":{${entries}}},"version":${version}}`
      try {
        storage.setItem(name, text)
      } catch (error) {
        // If the storage is full, the tabs remain in this window's memory. The baseline stays, so that the next write
        // still includes the changes.
        logger.warn('the tabs could not be stored', error)
        return
      }
      last = { text, groups }
      baseline = ours
    },
  }

  return {
    persistStorage,
    /**
     * Sets the groups that this window has loaded. Without them, the first write would overwrite newer groups of
     * other windows.
     */
    setBaseline: (byWorkspace: TabState['byWorkspace']): void => void (baseline = textsOf(byWorkspace)),
    /** Returns the stored group if it differs from the given one, because another window has changed it. */
    storedGroupIfNewer(slug: string, current: TabGroup | undefined): unknown {
      const text = readGroups()?.get(slug)
      return text === undefined || (current && textOf(current) === text) ? undefined : JSON.parse(text)
    },
  }
}
