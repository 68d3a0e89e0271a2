/*
 * Remembers closed tabs, newest first, and reopens them. Closed tabs are found by comparing a
 * group before and after a change, so the way they were closed doesn't matter.
 */
import { withActiveSessionVisit, withBrowsingVisit } from './browsing-history.ts'
import { makeSession, pinnedBoundary, reconcileGroup } from './tab-group.ts'
import type { ClosedTab, TabGroup } from './tab-types.ts'

const MAX_CLOSED_TABS = 50

/** Of several that close at once the leftmost comes back first, so that each finds its place again. */
export function withClosedTabs(closed: ClosedTab[], slug: string, before: TabGroup, after: TabGroup): ClosedTab[] {
  const gone = before.tabs.flatMap(({ id, url, title }, index) =>
    after.tabs.some((tab) => tab.id === id) ? [] : [{ slug, url, title, index }],
  )
  return [...gone, ...closed].slice(0, MAX_CLOSED_TABS)
}

export function reopenInGroup(group: TabGroup, { slug, url, title, index }: ClosedTab): TabGroup {
  const tab = makeSession(url, title)
  // With two pinned tabs, a tab closed at index 0 returns at 2. An index past the end appends it.
  const tabs = group.tabs.toSpliced(Math.max(index, pinnedBoundary(group.tabs)), 0, tab)
  return withBrowsingVisit(reconcileGroup(withActiveSessionVisit(group, slug), tabs, tab.id), slug, url, { title })
}
