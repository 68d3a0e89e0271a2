import { isIssueUuid } from '@quorvel/core/issues/refs/issue-ref.ts'
import type { TabGroup } from './tab-types.ts'
import { issueRouteSegment } from './tab-url-identity.ts'

const MAX_ISSUE_ALIASES = 200

type AliasEntry = [uuid: string, identifier: string]

/** Forgets the oldest aliases above the limit, except those that an open tab shows. */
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

/** Learns that an issue's UUID and an identifier name the same issue. */
export function withIssueAlias(group: TabGroup, uuid = '', identifier = ''): TabGroup {
  if (!identifier || !isIssueUuid(uuid) || isIssueUuid(identifier) || group.issueAliases[uuid] === identifier)
    return group
  const others = Object.entries(group.issueAliases).filter(([known]) => known !== uuid)
  return { ...group, issueAliases: limitIssueAliases([...others, [uuid, identifier]], group.tabs) }
}
