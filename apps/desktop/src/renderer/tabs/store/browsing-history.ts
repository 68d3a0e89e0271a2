/*
 * Keeps the visited pages of a tab group, newest first, with the titles known for them. URLs with
 * the same `browsingHistoryKeyForUrl` count as one page, and titles are stored under that key, not
 * under the URL. All visits go through `withBrowsingVisit`. Functions that take a group return the
 * same object if nothing has changed, and never modify it.
 */
import { workspaceSlugForPath } from '@quorvel/core/paths/workspace-slug-for-path.ts'
import type { Tab, TabGroup } from './tab-types.ts'
import { browsingHistoryKeyForUrl, inboxSelectionKeyForUrl, sanitizeTabPath } from './tab-url-identity.ts'

export const BROWSING_HISTORY_MAX_ENTRIES = 100

type Titles = TabGroup['browsingHistoryTitles']

/** Returns the title unchanged, or undefined if it is blank. */
export const normalizedBrowsingHistoryTitle = (title: unknown): string | undefined =>
  typeof title === 'string' && title.trim() ? title : undefined

/** Returns the same array if the URL is already first. */
export function prependBrowsingHistoryEntry(entries: string[], url: string): string[] {
  if (entries[0] === url) return entries
  const key = browsingHistoryKeyForUrl(url)
  // Removes the older visit of the same page, so that the page moves to the front with its newest
  // URL: visiting the last of three entries leaves three, not four.
  const others = entries.filter((entry) => browsingHistoryKeyForUrl(entry) !== key)
  return [url, ...others].slice(0, BROWSING_HISTORY_MAX_ENTRIES)
}

/** Returns the known titles of all URLs in a history. */
export function titlesFor(history: string[], titleOf: (key: string) => string | undefined): Titles {
  const titles: Titles = {}
  for (const url of history) {
    const key = browsingHistoryKeyForUrl(url)
    const title = titleOf(key)
    if (title !== undefined) titles[key] = title
  }
  return titles
}

/**
 * Compares by content, because `titlesFor` builds a new object on each call.
 */
function sameTitles(a: Titles, b: Titles): boolean {
  const keys = Object.keys(a)
  return keys.length === Object.keys(b).length && keys.every((key) => a[key] === b[key])
}

interface Visit {
  /** The URL that this visit replaces. */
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
  // Keeps pages of other workspaces out of this group's history.
  if (accepted === undefined || workspaceSlugForPath(accepted) !== slug) return group
  const { browsingHistory: history, browsingHistoryTitles: titles } = group

  const key = browsingHistoryKeyForUrl(accepted)
  const replacedKey = replacedUrl === undefined ? undefined : browsingHistoryKeyForUrl(replacedUrl)
  // Selecting another inbox row replaces the URL, but still counts as a separate visit.
  const staysDistinct =
    replacedUrl !== undefined &&
    replacedKey !== key &&
    (inboxSelectionKeyForUrl(accepted) ?? inboxSelectionKeyForUrl(replacedUrl)) !== undefined
  const base =
    replacedKey === undefined || staysDistinct
      ? history
      : history.filter((entry) => browsingHistoryKeyForUrl(entry) !== replacedKey)

  const nextHistory = prependBrowsingHistoryEntry(base, accepted)
  // The title of a replaced page is the last resort, so that a page doesn't lose its name when
  // only its URL is replaced.
  const known = normalizedBrowsingHistoryTitle(title) ?? titles[key] ?? titles[replacedKey ?? '']
  // Building the titles anew from the history drops those of pages that have fallen out of it.
  const nextTitles = titlesFor(nextHistory, (entryKey) => (entryKey === key ? known : titles[entryKey]))
  // The reference check works because the array stays the same when nothing was filtered and the
  // URL is already first.
  if (nextHistory === history && sameTitles(nextTitles, titles)) return group
  return { ...group, browsingHistory: nextHistory, browsingHistoryTitles: nextTitles }
}

/** Records the active tab's page before another page replaces it. */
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
  // The page being left is recorded first, so that it stands right behind the next one. With
  // `replace` the second call takes it out again, unless a change of the inbox selection makes
  // both count.
  const left = withBrowsingVisit(group, slug, currentTab.url)
  return withBrowsingVisit(left, slug, nextUrl, replace ? { replacedUrl: currentTab.url } : {})
}

export function withBrowsingHistoryTitle(group: TabGroup, url: string, title: string): TabGroup {
  const [key, shown] = [browsingHistoryKeyForUrl(url), normalizedBrowsingHistoryTitle(title)]
  const titles = group.browsingHistoryTitles
  // A function, so that the history is searched only if the title is usable and new.
  const isVisited = () => group.browsingHistory.some((entry) => browsingHistoryKeyForUrl(entry) === key)
  if (shown === undefined || titles[key] === shown || !isVisited()) return group
  return { ...group, browsingHistoryTitles: { ...titles, [key]: shown } }
}
