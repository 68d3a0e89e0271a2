import { isRecord } from '@quorvel/core/lib/is-record.ts'
import { workspaceSlugForPath } from '@quorvel/core/paths/workspace-slug-for-path.ts'
import { normalizedBrowsingHistoryTitle } from './browsing-history.ts'
import { normalizeBrowsingHistory } from './stored-tabs.ts'
import { recordsIn, type StoredRecord } from './stored-values.ts'
import { emptyMemento } from './tab-group.ts'
import { browsingHistoryKeyForUrl } from './tab-url-identity.ts'

/** Version 1 had one tab list for all workspaces. */
export function migrateV1ToV2(state: StoredRecord): StoredRecord {
  const groups = new Map<string, StoredRecord[]>()
  for (const { id, path, title, icon } of recordsIn(state['tabs'])) {
    const slug = typeof path === 'string' ? workspaceSlugForPath(path) : null
    if (slug !== null) groups.set(slug, [...(groups.get(slug) ?? []), { id, path, title, icon }])
  }
  const active = state['activeTabId']
  const holdsActive = (tabs: StoredRecord[]) => tabs.some((tab) => tab['id'] === active)
  const [firstSlug = null] = groups.keys()
  const [activeSlug = firstSlug] = [...groups].find(([, tabs]) => holdsActive(tabs)) ?? []
  return {
    activeWorkspaceSlug: activeSlug,
    byWorkspace: Object.fromEntries(
      [...groups].map(([slug, tabs]) => [slug, { tabs, activeTabId: holdsActive(tabs) ? active : tabs[0]!['id'] }]),
    ),
  }
}

function mapGroups(state: StoredRecord, next: (group: StoredRecord, slug: string) => StoredRecord): StoredRecord {
  const groups = isRecord(state['byWorkspace']) ? Object.entries(state['byWorkspace']) : []
  return {
    activeWorkspaceSlug: state['activeWorkspaceSlug'] ?? null,
    byWorkspace: Object.fromEntries(
      groups.flatMap(([slug, group]) => (isRecord(group) ? [[slug, next(group, slug)]] : [])),
    ),
  }
}

export const migrateV2ToV3 = (state: StoredRecord): StoredRecord =>
  mapGroups(state, ({ activeTabId, tabs }) => ({
    activeTabId,
    tabs: recordsIn(tabs).map((tab) => ({ ...tab, pinned: false })),
  }))

/** Version 4 added a history to each tab. */
export const migrateV3ToV4 = (state: StoredRecord): StoredRecord =>
  mapGroups(state, ({ activeTabId, tabs }) => ({
    activeTabId,
    tabs: recordsIn(tabs).map(({ id, path, title, pinned }) => ({
      id,
      url: path,
      title,
      pinned,
      history: { stack: [path], index: 0 },
      memento: emptyMemento(),
    })),
  }))

/**
 * Version 5 added a history for each workspace. It is built from the histories of the tabs, most recently used first.
 */
export const migrateV4ToV5 = (state: StoredRecord): StoredRecord =>
  mapGroups(state, (group, slug) => {
    const tabs = recordsIn(group['tabs'])
    const recent = Array.isArray(group['recentTabIds']) ? group['recentTabIds'] : []
    const ids = new Set([group['activeTabId'], ...recent, ...tabs.map((tab) => tab['id'])])
    const visited = [...ids].flatMap((id) => {
      const tab = tabs.find((candidate) => candidate['id'] === id)
      const stack = isRecord(tab?.['history']) ? tab['history']['stack'] : undefined
      return tab ? [tab['url'], ...(Array.isArray(stack) ? stack.toReversed() : [])] : []
    })
    const titles: Record<string, string> = {}
    for (const { url, title } of tabs) {
      const shown = normalizedBrowsingHistoryTitle(title)
      if (typeof url === 'string' && shown !== undefined) titles[browsingHistoryKeyForUrl(url)] = shown
    }
    return { ...group, browsingHistory: normalizeBrowsingHistory(visited, slug), browsingHistoryTitles: titles }
  })

const steps = [migrateV1ToV2, migrateV2ToV3, migrateV3ToV4, migrateV4ToV5]

/** Migrates stored tabs from an older version. */
export const migrateTabs = (state: unknown, version: number): unknown =>
  steps.reduce((held, step, index) => (version < index + 2 && isRecord(held) ? step(held) : held), state)
