/*
 * Turns cached issues, projects and people into mention items and filters them by the typed text.
 * Nothing here fetches, so the menu can only offer what is already in the cache. The workspace
 * people are read first, because they also supply the workspace id for the issue and project
 * lookups. People are sorted by recency, and the groups then follow each other in a fixed order.
 */
import { isAgentRuntimeBound } from '@quorvel/core/agents/permissions.ts'
import { flattenIssueBuckets, type BucketedIssueList } from '@quorvel/core/issues/cache/buckets.ts'
import { issueKeys } from '@quorvel/core/issues/keys.ts'
import { issueStatusCategory } from '@quorvel/core/issues/status-category.ts'
import { matchesName } from '@quorvel/core/lib/pinyin.ts'
import { projectListOptions } from '@quorvel/core/projects/project-list.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import type { QueryClient } from '@tanstack/react-query'
import { readWorkspacePeople } from '../popup/read-workspace-people.ts'
import { knownDocMentions } from './doc-mentions.ts'
import type { MentionItem, MentionOptions } from './mention-item.ts'
import { getRecencyMap, sortUserItemsByRecency } from './mention-recency.ts'

/**
 * The identifier becomes the label and the title the description. The category is left out if
 * there is none.
 */
export function issueToMention(issue: Issue): MentionItem {
  const statusCategory = issueStatusCategory(issue)
  const { id, identifier, title, status } = issue
  return { id, label: identifier, type: 'issue', description: title, status, ...(statusCategory && { statusCategory }) }
}

export const projectToMention = ({ id, title, description, icon, status, archived_at }: Project): MentionItem => ({
  id,
  label: title,
  type: 'project',
  ...(description && { description }),
  icon: icon ?? null,
  projectStatus: status,
  projectArchived: Boolean(archived_at),
})

/** Whether an item's label or description matches the typed text. For items that don't come from the cache, such as those of the host. */
export function matchesMentionQuery({ label, description = '' }: MentionItem, typed: string): boolean {
  const query = typed.trim().toLowerCase()
  return matchesName(label, query) || matchesName(description, query)
}

type People = NonNullable<ReturnType<typeof readWorkspacePeople>>

/**
 * Such an item is still listed, but carries the reason why it can't be used. Without an agent
 * there is no reason.
 */
const needsRuntime = (agent: Agent | undefined): Pick<MentionItem, 'disabledReason'> =>
  agent && !isAgentRuntimeBound(agent) ? { disabledReason: 'agent_runtime_required' } : {}

function matchingPeople({ ws, members, agents, squads, isGuest, canStart }: People, query: string, hide: Hidden) {
  const people: MentionItem[] = members
    .filter(({ name, role }) => !(hide.hideGuests && role === 'guest') && matchesName(name, query))
    .map(({ user_id, name }) => ({ id: user_id, label: name, type: 'member' }))
  // Guests are offered members only, neither agents nor squads.
  if (!isGuest) {
    for (const agent of agents)
      if (matchesName(agent.name, query) && canStart(agent))
        people.push({ id: agent.id, label: agent.name, type: 'agent', ...needsRuntime(agent) })
    for (const { id, name, leader_id } of hide.hideSquads ? [] : squads)
      if (matchesName(name, query)) {
        // A squad takes its disabled reason from its leader. If the leader isn't among the agents,
        // the squad gets none.
        const leader = agents.find((agent) => agent.id === leader_id)
        people.push({ id, label: name, type: 'squad', ...needsRuntime(leader) })
      }
  }
  return sortUserItemsByRecency(people, getRecencyMap(ws))
}

function matchingIssues(cache: QueryClient, ws: string, query: string): MentionItem[] {
  const lists = cache.getQueriesData<BucketedIssueList>({ queryKey: issueKeys.list(ws) })
  // Several issue lists can be cached under this key, some still without data. The first one with
  // data is used, and the others are not merged in.
  const list = lists.find(([, data]) => data)?.[1]
  // The query must already be in lower case, as only the texts are converted here. A part is
  // enough: "12" finds an identifier that ends in "-12".
  return (list ? flattenIssueBuckets(list) : [])
    .filter(({ identifier, title }) => [identifier, title].some((text) => text.toLowerCase().includes(query)))
    .map(issueToMention)
}

const matchingProjects = (cache: QueryClient, ws: string, query: string): MentionItem[] =>
  (cache.getQueryData(projectListOptions(ws).queryKey)?.projects ?? [])
    .filter(({ archived_at, title }) => !archived_at && matchesName(title, query))
    .map(projectToMention)

type Hidden = Pick<MentionOptions, 'hideGuests' | 'hideSquads'>

/** Returns the matching people, issues and projects that are already in the cache. */
export function cachedMentions(cache: QueryClient, typed: string, hide: Hidden): MentionItem[] {
  // Without the people, issues, projects and documents are left out too.
  const people = readWorkspacePeople(cache)
  if (!people) return []
  const query = typed.toLowerCase()
  // The entry for everyone appears while the query is part of its label, so for an empty query or
  // "mem", but not for "members x".
  return [
    ...(!people.isGuest && 'all members'.includes(query)
      ? [{ id: 'all', label: 'All members', type: 'all' } as const]
      : []),
    ...matchingPeople(people, query, hide),
    ...matchingIssues(cache, people.ws, query),
    ...matchingProjects(cache, people.ws, query),
    ...knownDocMentions(cache, typed),
  ]
}
