import { isIssueUuid } from '@quorvel/core/issues/refs/issue-ref.ts'
import type { TabGroup } from './tab-types.ts'
import { issueRouteSegment } from './tab-url-identity.ts'

const MAX_ISSUE_ALIASES = 200

type AliasEntry = [uuid: string, identifier: string]

/** Removes the oldest aliases beyond the limit, except those of open tabs. */
export function limitIssueAliases(entries: AliasEntry[], tabs: { url: string }[]): TabGroup['issueAliases'] {
  const shown = new Set(tabs.map((tab) => issueRouteSegment(tab.url)))
  let excess = entries.length - MAX_ISSUE_ALIASES
  const kept = entries.filter(([uuid, identifier]) => {
    if (excess <= 0 || shown.has(uuid) || shown.has(identifier)) return true
    excess -= 1
    return false
  })
  return Object.fromEntries(kept)
}

/** Stores that a UUID and an identifier belong to the same issue. */
export function withIssueAlias(group: TabGroup, uuid = '', identifier = ''): TabGroup {
  if (!identifier || !isIssueUuid(uuid) || isIssueUuid(identifier) || group.issueAliases[uuid] === identifier)
    return group
  const others = Object.entries(group.issueAliases).filter(([known]) => known !== uuid)
  return { ...group, issueAliases: limitIssueAliases([...others, [uuid, identifier]], group.tabs) }
}
