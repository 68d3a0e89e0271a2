import { isIssueUuid } from '@quorvel/core/issues/refs/issue-ref.ts'
import { searchParamsOfSuffix, segmentsOf, splitTabUrl } from '@quorvel/core/paths/tab-url.ts'
import { workspaceSlugForPath } from '@quorvel/core/paths/workspace-slug-for-path.ts'
import type { TabGroup } from './tab-types.ts'

const isOverlayPath = (path: string) => path === '/workspaces/new' || path.startsWith('/invite/')

/**
 * The address that a tab may show, or nothing for one outside any workspace. `savedGroupSlug` says under which workspace the path was
 * stored, as long as the list of workspaces can't tell.
 */
export function sanitizeTabPath(path: string, savedGroupSlug?: string): string | undefined {
  const { pathname, suffix } = splitTabUrl(path)
  const [first, ...rest] = segmentsOf(pathname)
  if (first === undefined) return undefined
  if (workspaceSlugForPath(path, savedGroupSlug) === null) {
    if (!isOverlayPath(path))
      console.warn(
        `[tab-store] tab path "${path}" starts with reserved slug "${first}" — caller likely forgot the workspace prefix. Dropping.`,
      )
    return undefined
  }
  // The router never redirects, so a bare workspace gets its default page here.
  return rest.length === 0 ? `/${first}/issues${suffix}` : path
}

/** What a tab is recognised by: the page, and the list that it opens when the address names one. All else in the query is view state. */
export function resourceKeyForUrl(url: string): string {
  const { pathname, suffix } = splitTabUrl(url)
  if (!suffix) return pathname // a whole history of them is compared on each move
  const search = searchParamsOfSuffix(suffix)
  // A saved view comes first: it carries a scope of its own.
  for (const name of ['view', 'scope']) {
    const value = search.get(name)
    if (value) return `${pathname}?${name}=${encodeURIComponent(value)}`
  }
  return pathname
}

/** The inbox with one row selected. */
export function inboxSelectionKeyForUrl(url: string): string | undefined {
  const { pathname, suffix } = splitTabUrl(url)
  const segments = suffix ? segmentsOf(pathname) : []
  if (segments.length !== 2 || segments[1] !== 'inbox') return undefined
  const selected = searchParamsOfSuffix(suffix).get('issue')
  return selected ? `${pathname}?issue=${encodeURIComponent(selected)}` : undefined
}

/** What a visit is recognised by. Each row of the inbox is a visit of its own, although a tab stays on one page. */
export const browsingHistoryKeyForUrl = (url: string): string => inboxSelectionKeyForUrl(url) ?? resourceKeyForUrl(url)

/** The identifier or UUID in an issue's address. */
export function issueRouteSegment(url: string): string | undefined {
  const [, , route, segment] = splitTabUrl(url).pathname.split('/')
  return route === 'issues' ? segment || undefined : undefined
}

/** The same key for an issue's address by UUID and by identifier, once the pair is known. */
export function canonicalResourceKey(key: string, aliases: TabGroup['issueAliases']): string {
  const segment = issueRouteSegment(key)
  const identifier = segment && isIssueUuid(segment) && aliases[segment]
  return identifier ? key.replace(`/issues/${segment}`, () => `/issues/${identifier}`) : key
}

export function findTabForUrl(group: TabGroup, url: string) {
  const wanted = canonicalResourceKey(resourceKeyForUrl(url), group.issueAliases)
  return group.tabs.find((tab) => canonicalResourceKey(tab.resourceKey, group.issueAliases) === wanted)
}
