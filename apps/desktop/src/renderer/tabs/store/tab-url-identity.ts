import { isIssueUuid } from '@quorvel/core/issues/refs/issue-ref.ts'
import { searchParamsOfSuffix, segmentsOf, splitTabUrl } from '@quorvel/core/paths/tab-url.ts'
import { workspaceSlugForPath } from '@quorvel/core/paths/workspace-slug-for-path.ts'
import type { TabGroup } from './tab-types.ts'

const isOverlayPath = (path: string) => path === '/workspaces/new' || path.startsWith('/invite/')

/**
 * Returns the URL that a tab may show, or undefined if it is outside any workspace. `savedGroupSlug` is the
 * workspace under which the path was stored. It is trusted until the workspace list has loaded.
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

/** Returns a key that is equal for URLs of the same page: the path, plus a saved view or scope if the URL has one. */
export function resourceKeyForUrl(url: string): string {
  const { pathname, suffix } = splitTabUrl(url)
  if (!suffix) return pathname // fast path, because each navigation compares the whole history
  const search = searchParamsOfSuffix(suffix)
  // A saved view comes first, because it has its own scope.
  for (const name of ['view', 'scope']) {
    const value = search.get(name)
    if (value) return `${pathname}?${name}=${encodeURIComponent(value)}`
  }
  return pathname
}

/** Whether a move between the URLs stays on a page, and only leads to a comment or section in it. */
export function isWithinPage(from: string, to: string): boolean {
  const pageOf = (url: string) => {
    const { pathname, suffix } = splitTabUrl(url)
    const search = searchParamsOfSuffix(suffix)
    search.delete('section')
    return `${pathname}?${search}`
  }
  return pageOf(from) === pageOf(to)
}

/** Returns the key of an inbox URL with a selected row. */
export function inboxSelectionKeyForUrl(url: string): string | undefined {
  const { pathname, suffix } = splitTabUrl(url)
  const segments = suffix ? segmentsOf(pathname) : []
  if (segments.length !== 2 || segments[1] !== 'inbox') return undefined
  const selected = searchParamsOfSuffix(suffix).get('issue')
  return selected ? `${pathname}?issue=${encodeURIComponent(selected)}` : undefined
}

/** Returns the key of a URL in the browsing history: that of its page or, in the inbox, of the selected row. */
export const browsingHistoryKeyForUrl = (url: string): string => inboxSelectionKeyForUrl(url) ?? resourceKeyForUrl(url)

/** Returns the identifier or UUID in an issue's URL. */
export function issueRouteSegment(url: string): string | undefined {
  const [, , route, segment] = splitTabUrl(url).pathname.split('/')
  return route === 'issues' ? segment || undefined : undefined
}

/** Returns the same key for the UUID and the identifier of an issue, if the alias is known. */
export function canonicalResourceKey(key: string, aliases: TabGroup['issueAliases']): string {
  const segment = issueRouteSegment(key)
  const identifier = segment && isIssueUuid(segment) && aliases[segment]
  return identifier ? key.replace(`/issues/${segment}`, () => `/issues/${identifier}`) : key
}

export function findTabForUrl(group: TabGroup, url: string) {
  const wanted = canonicalResourceKey(resourceKeyForUrl(url), group.issueAliases)
  return group.tabs.find((tab) => canonicalResourceKey(tab.resourceKey, group.issueAliases) === wanted)
}
