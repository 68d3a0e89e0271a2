import { splitTabUrl } from '@quorvel/core/paths/tab-url.ts'
import type { ScrollEntry } from '@quorvel/views/platform/scroll-restoration.tsx'
import { withBrowsingNavigation } from './browsing-history.ts'
import { withIssueAlias } from './issue-aliases.ts'
import { scrollMementoKey } from './tab-group.ts'
import type { Tab, TabGroup, TabSessionHistory } from './tab-types.ts'
import { browsingHistoryKeyForUrl, issueRouteSegment, resourceKeyForUrl } from './tab-url-identity.ts'

const VIEW_MEMENTO_MAX_ENTRIES = 100

export function replaceTab(group: TabGroup, next: Tab): TabGroup {
  const index = group.tabs.findIndex((tab) => tab.id === next.id)
  return group.tabs[index] === next ? group : { ...group, tabs: group.tabs.with(index, next) }
}

function moveTo(group: TabGroup, slug: string, tab: Tab, history: TabSessionHistory, replace: boolean): TabGroup {
  const url = history.stack[history.index]!
  const visited = withBrowsingNavigation(group, slug, tab, url, replace)
  // Without a known title it must not stay the previous page's: if the new page's record is gone, none will replace it.
  const title = visited.browsingHistoryTitles[browsingHistoryKeyForUrl(url)] ?? (replace ? tab.title : '')
  const moved = replaceTab(visited, { ...tab, url, title, resourceKey: resourceKeyForUrl(url), history })
  // The issue page replaces the UUID in its URL by the identifier.
  return replace ? withIssueAlias(moved, issueRouteSegment(tab.url), issueRouteSegment(url)) : moved
}

const pathnameOf = (url: string) => splitTabUrl(url).pathname

/** If the URL has an anchor, drops the page's stored view state, so that the page opens at the anchor. */
function withoutPlace(tab: Tab, url: string): Tab {
  if (!url.includes('#')) return tab
  const own = scrollMementoKey(pathnameOf(url), '')
  const view = Object.fromEntries(Object.entries(tab.memento.view).filter(([key]) => !key.startsWith(own)))
  return { ...tab, memento: { ...tab.memento, view } }
}

export function navigateTab(group: TabGroup, slug: string, left: Tab, url: string, replace: boolean): TabGroup {
  const isSamePage = replace && pathnameOf(left.url) === pathnameOf(url)
  const tab = isSamePage ? left : withoutPlace(left, url)
  const { stack, index } = tab.history
  const history = replace
    ? { stack: stack.with(index, url), index }
    : { stack: [...stack.slice(0, index + 1), url], index: index + 1 }
  return moveTo(group, slug, tab, history, replace)
}

export function setHistoryIndex(group: TabGroup, slug: string, tab: Tab, index: number): TabGroup {
  const { stack, index: current } = tab.history
  if (index === current || !Number.isInteger(index) || stack[index] === undefined) return group
  return moveTo(group, slug, tab, { stack, index }, false)
}

const isAtStart = ({ top, left = 0, contentKey }: ScrollEntry) => top <= 0 && left <= 0 && !contentKey

const sameEntry = (a: ScrollEntry | undefined, b: ScrollEntry | undefined) =>
  a !== undefined &&
  b !== undefined &&
  a.top === b.top &&
  a.height === b.height &&
  a.left === b.left &&
  a.contentKey === b.contentKey

export function withScrollEntries(tab: Tab, routeKey: string, entries: Record<string, ScrollEntry>): Tab {
  const held = tab.memento.scroll
  const scroll = { ...held }
  for (const [containerKey, entry] of Object.entries(entries)) {
    const key = scrollMementoKey(routeKey, containerKey)
    if (isAtStart(entry)) delete scroll[key]
    else scroll[key] = entry
  }
  const keys = Object.keys(scroll)
  const isSame = keys.length === Object.keys(held).length && keys.every((key) => sameEntry(scroll[key], held[key]))
  return isSame ? tab : { ...tab, memento: { ...tab.memento, scroll } }
}

export function withViewState(tab: Tab, routeKey: string, entryKey: string, value: unknown): Tab {
  const key = scrollMementoKey(routeKey, entryKey)
  const held = tab.memento.view
  if (held[key] === value) return tab
  const entries = Object.entries(held).filter(([known]) => known !== key)
  if (value !== undefined) entries.push([key, value])
  return { ...tab, memento: { ...tab.memento, view: Object.fromEntries(entries.slice(-VIEW_MEMENTO_MAX_ENTRIES)) } }
}
