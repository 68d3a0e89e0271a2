import { clamp } from '@quorvel/core/lib/clamp.ts'
import { generateUUID } from '@quorvel/core/lib/generate-uuid.ts'
import { withActiveSessionVisit, withBrowsingVisit } from './browsing-history.ts'
import type { Tab, TabGroup, TabMemento, TabState } from './tab-types.ts'
import { findTabForUrl, resourceKeyForUrl } from './tab-url-identity.ts'

const DEFAULT_TITLE = 'Issues'

export const emptyMemento = (): TabMemento => ({ scroll: {}, view: {} })
export const scrollMementoKey = (routeKey: string, containerKey: string): string => `${routeKey}::${containerKey}`
export const defaultPathFor = (slug: string): string => `/${slug}/issues`

export const makeSession = (url: string, title: string): Tab => ({
  id: generateUUID(),
  url,
  resourceKey: resourceKeyForUrl(url),
  title,
  pinned: false,
  history: { stack: [url], index: 0 },
  memento: emptyMemento(),
})

/** Checks own properties only, because a workspace's slug can be "constructor". */
export const groupOf = (state: Pick<TabState, 'byWorkspace'>, slug: string | null): TabGroup | undefined =>
  slug !== null && Object.hasOwn(state.byWorkspace, slug) ? state.byWorkspace[slug] : undefined

/** Returns the number of pinned tabs, which is also the index of the first unpinned one. */
export function pinnedBoundary(tabs: Tab[]): number {
  const first = tabs.findIndex((tab) => !tab.pinned)
  return first < 0 ? tabs.length : first
}

/** Every change to the tabs or to the active tab must go through this function, which updates `recentTabIds`. */
export function reconcileGroup(replaced: TabGroup | undefined, tabs: Tab[], activeTabId: string): TabGroup {
  const left = replaced && replaced.activeTabId !== activeTabId ? [replaced.activeTabId] : []
  const ids = new Set(tabs.map((tab) => tab.id))
  const recent = new Set([...left, ...(replaced?.recentTabIds ?? [])])
  return {
    browsingHistory: [],
    browsingHistoryTitles: {},
    issueAliases: {},
    ...replaced,
    tabs,
    activeTabId,
    recentTabIds: [...recent].filter((id) => id !== activeTabId && ids.has(id)),
  }
}

export const withActiveTab = (group: TabGroup, id: string): TabGroup =>
  group.activeTabId === id ? group : reconcileGroup(group, group.tabs, id)

export function seedGroup(slug: string, path: string = defaultPathFor(slug)): TabGroup {
  const tab = makeSession(path, DEFAULT_TITLE)
  return withBrowsingVisit(reconcileGroup(undefined, [tab], tab.id), slug, path, { title: DEFAULT_TITLE })
}

/**
 * Shows a path that was requested by another workspace, window or link: in the tab that already has it, or in a new
 * last tab.
 */
export function showInGroup(group: TabGroup, slug: string, path: string): TabGroup {
  const found = findTabForUrl(group, path)
  const tab = found ?? makeSession(path, DEFAULT_TITLE)
  const shown = found ? withActiveTab(group, found.id) : reconcileGroup(group, [...group.tabs, tab], tab.id)
  return withBrowsingVisit(shown, slug, tab.url, { title: tab.title })
}

export function openInGroup(
  group: TabGroup,
  slug: string,
  tab: Tab,
  place: 'after-active' | 'last',
  activate: boolean,
): TabGroup {
  const activeIndex = group.tabs.findIndex(({ id }) => id === group.activeTabId)
  const index =
    place === 'last' || activeIndex < 0 ? group.tabs.length : Math.max(activeIndex + 1, pinnedBoundary(group.tabs))
  const left = withActiveSessionVisit(group, slug)
  const opened = reconcileGroup(left, group.tabs.toSpliced(index, 0, tab), activate ? tab.id : group.activeTabId)
  return withBrowsingVisit(opened, slug, tab.url, { title: tab.title })
}

function nextActiveAfterClose(group: TabGroup, closedIndex: number, remaining: Tab[]): string {
  const recent = group.recentTabIds.find((id) => remaining.some((tab) => tab.id === id))
  return recent ?? (remaining[closedIndex] ?? remaining.at(-1)!).id
}

export function closeInGroup(group: TabGroup, slug: string, index: number): TabGroup {
  const remaining = group.tabs.toSpliced(index, 1)
  if (remaining.length === 0) {
    const tab = makeSession(defaultPathFor(slug), DEFAULT_TITLE)
    return withBrowsingVisit(reconcileGroup(group, [tab], tab.id), slug, tab.url, { title: tab.title })
  }
  const wasActive = group.tabs[index]!.id === group.activeTabId
  const activeTabId = wasActive ? nextActiveAfterClose(group, index, remaining) : group.activeTabId
  return reconcileGroup(group, remaining, activeTabId)
}

/** Closes all other tabs or those to the right. Pinned tabs stay. */
export function buildCloseOtherTabsResult(group: TabGroup, index: number, scope: 'others' | 'right'): TabGroup {
  const kept = group.tabs.filter((tab, at) => tab.pinned || at === index || (scope === 'right' && at < index))
  if (kept.length === group.tabs.length) return group
  const activeSurvives = kept.some((tab) => tab.id === group.activeTabId)
  return reconcileGroup(group, kept, activeSurvives ? group.activeTabId : group.tabs[index]!.id)
}

export function moveInGroup(group: TabGroup, from: number, to: number): TabGroup {
  const tab = group.tabs[from]
  if (!tab || from === to) return group
  const boundary = pinnedBoundary(group.tabs)
  const [first, last] = tab.pinned ? [0, boundary - 1] : [boundary, group.tabs.length - 1]
  const target = clamp(to, first, last)
  if (target === from) return group
  return { ...group, tabs: group.tabs.toSpliced(from, 1).toSpliced(target, 0, tab) }
}

export function togglePinInGroup(group: TabGroup, index: number): TabGroup {
  const tab = group.tabs[index]!
  const others = group.tabs.toSpliced(index, 1)
  return { ...group, tabs: others.toSpliced(pinnedBoundary(others), 0, { ...tab, pinned: !tab.pinned }) }
}
