import { workspaceSlugForPath } from '@quorvel/core/paths/workspace-slug-for-path.ts'
import type { Tab, TabGroup } from './tab-types.ts'
import { browsingHistoryKeyForUrl, inboxSelectionKeyForUrl, sanitizeTabPath } from './tab-url-identity.ts'

export const BROWSING_HISTORY_MAX_ENTRIES = 100

type Titles = TabGroup['browsingHistoryTitles']

/** A title that shows something, as it stands. */
export const normalizedBrowsingHistoryTitle = (title: unknown): string | undefined =>
  typeof title === 'string' && title.trim() ? title : undefined

/** Keeps the list itself when the address is on top already. */
export function prependBrowsingHistoryEntry(entries: string[], url: string): string[] {
  if (entries[0] === url) return entries
  const key = browsingHistoryKeyForUrl(url)
  const others = entries.filter((entry) => browsingHistoryKeyForUrl(entry) !== key)
  return [url, ...others].slice(0, BROWSING_HISTORY_MAX_ENTRIES)
}

/** The titles of the addresses in a history, one for each that `titleOf` knows. */
export function titlesFor(history: string[], titleOf: (key: string) => string | undefined): Titles {
  const titles: Titles = {}
  for (const url of history) {
    const key = browsingHistoryKeyForUrl(url)
    const title = titleOf(key)
    if (title !== undefined) titles[key] = title
  }
  return titles
}

function sameTitles(a: Titles, b: Titles): boolean {
  const keys = Object.keys(a)
  return keys.length === Object.keys(b).length && keys.every((key) => a[key] === b[key])
}

interface Visit {
  /** The address whose place this one takes. */
  replacedUrl?: string
  title?: string
}

export function withBrowsingVisit(
  group: TabGroup,
  slug: string,
  url: string,
  { replacedUrl, title }: Visit = {},
): TabGroup {
  const accepted = sanitizeTabPath(url)
  if (accepted === undefined || workspaceSlugForPath(accepted) !== slug) return group
  const { browsingHistory: history, browsingHistoryTitles: titles } = group

  const key = browsingHistoryKeyForUrl(accepted)
  const replacedKey = replacedUrl === undefined ? undefined : browsingHistoryKeyForUrl(replacedUrl)
  // Another row of the inbox replaces the address but is a visit of its own.
  const staysDistinct =
    replacedUrl !== undefined &&
    replacedKey !== key &&
    (inboxSelectionKeyForUrl(accepted) ?? inboxSelectionKeyForUrl(replacedUrl)) !== undefined
  const base =
    replacedKey === undefined || staysDistinct
      ? history
      : history.filter((entry) => browsingHistoryKeyForUrl(entry) !== replacedKey)

  const nextHistory = prependBrowsingHistoryEntry(base, accepted)
  const known = normalizedBrowsingHistoryTitle(title) ?? titles[key] ?? titles[replacedKey ?? '']
  const nextTitles = titlesFor(nextHistory, (entryKey) => (entryKey === key ? known : titles[entryKey]))
  if (nextHistory === history && sameTitles(nextTitles, titles)) return group
  return { ...group, browsingHistory: nextHistory, browsingHistoryTitles: nextTitles }
}

/** Records what the active tab shows, before something else takes its place. */
export function withActiveSessionVisit(group: TabGroup, slug: string): TabGroup {
  const active = group.tabs.find((tab) => tab.id === group.activeTabId)
  return active ? withBrowsingVisit(group, slug, active.url) : group
}

export function withBrowsingNavigation(
  group: TabGroup,
  slug: string,
  currentTab: Tab,
  nextUrl: string,
  replace: boolean,
): TabGroup {
  const left = withBrowsingVisit(group, slug, currentTab.url)
  return withBrowsingVisit(left, slug, nextUrl, replace ? { replacedUrl: currentTab.url } : {})
}

export function withBrowsingHistoryTitle(group: TabGroup, url: string, title: string): TabGroup {
  const [key, shown] = [browsingHistoryKeyForUrl(url), normalizedBrowsingHistoryTitle(title)]
  const titles = group.browsingHistoryTitles
  const isVisited = () => group.browsingHistory.some((entry) => browsingHistoryKeyForUrl(entry) === key)
  if (shown === undefined || titles[key] === shown || !isVisited()) return group
  return { ...group, browsingHistoryTitles: { ...titles, [key]: shown } }
}
