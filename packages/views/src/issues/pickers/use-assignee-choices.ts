/*
 * Combines the workspace's members, agents and squads with the user's earlier picks into the lists
 * of an assignee picker. The work is split into three memos: who may be offered, how often each
 * was picked, and the result for the current filter. Typing therefore repeats only the last one.
 * While a query has no data, its list is empty.
 */
import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { isAgentRuntimeBound } from '@quorvel/core/agents/permissions.ts'
import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { actorValue } from '@quorvel/core/issues/filters/actor-value.ts'
import {
  rankAssigneePicks,
  selectAssigneePicks,
  useAssigneePicksStore,
  type AssigneeType,
} from '@quorvel/core/issues/stores/assignee-picks.ts'
import { useNameMatch } from '@quorvel/core/lib/pinyin.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { squadListOptions } from '@quorvel/core/squads/squad-list.ts'
import type { Agent, Squad } from '@quorvel/core/types/agent.ts'
import type { Member } from '@quorvel/core/types/workspace.ts'
import { memberListOptions } from '@quorvel/core/workspace/members.ts'
import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import { canAssignAgent } from './can-assign-agent.ts'

const RECENT = 3
/**
 * One shared array instead of a new `[]` per render, which would change the memos' dependencies
 * and recompute them every time while data is loading.
 */
const nobody: never[] = []

export type RecentAssignee =
  | { type: 'member'; member: Member }
  | { type: 'agent'; agent: Agent }
  | { type: 'squad'; squad: Squad }

export interface AssigneeChoices {
  /** The most frequently selected assignees, which are also in the lists below. Empty while the user is searching. */
  recent: RecentAssignee[]
  filteredMembers: Member[]
  filteredAgents: Agent[]
  filteredSquads: Squad[]
}

/** Returns everybody to whom the user can assign issues, the most frequently selected first. */
export function useAssigneeChoices(filter: string): AssigneeChoices {
  // Empty while nobody is signed in; `canAssignAgent` then receives null instead.
  const userId = useAuthStore((state) => state.user?.id) ?? ''
  const ws = useWorkspaceId()
  const { data: members = nobody } = useQuery(memberListOptions(ws))
  const { data: agents = nobody } = useQuery(agentListOptions(ws))
  const { data: squads = nobody } = useQuery(squadListOptions(ws))
  const picks = useAssigneePicksStore(selectAssigneePicks(userId, ws))
  const nameMatches = useNameMatch()

  const offered = useMemo(() => {
    // Undefined until the members have loaded or if the user isn't among them.
    const role = members.find(({ user_id }) => user_id === userId)?.role
    const workers = agents.filter(
      (agent) => !agent.archived_at && isAgentRuntimeBound(agent) && canAssignAgent(agent, userId || null, role),
    )
    const ids = new Set(workers.map(({ id }) => id))
    // A squad depends on its leader: if that agent is archived, has no runtime or can't be
    // assigned by this user, the squad isn't offered either.
    return { agents: workers, squads: squads.filter((squad) => !squad.archived_at && ids.has(squad.leader_id ?? '')) }
  }, [members, agents, squads, userId])

  const ranking = useMemo(() => {
    const ranked = rankAssigneePicks(picks)
    // Keyed by type and id together, because the picks of all three types share this map.
    const counts = new Map(ranked.map(({ type, id, count }) => [actorValue({ type, id }), count]))
    return { ranked, countOf: (type: AssigneeType, id: string) => counts.get(actorValue({ type, id })) ?? 0 }
  }, [picks])

  return useMemo(() => {
    const { ranked, countOf } = ranking
    /** Only sorts the entries that were selected before. There can be thousands of others, which keep their order. */
    const choose = <Entry extends { name: string }>(
      entries: readonly Entry[],
      type: AssigneeType,
      idOf: (entry: Entry) => string,
    ) => {
      const matches = entries.filter(({ name }) => nameMatches(name, filter))
      // Without any picks there is nothing to sort, so the matches keep the order of the query.
      if (ranked.length === 0) return matches
      const countOfEntry = (entry: Entry) => countOf(type, idOf(entry))
      const { picked = [], others = [] } = Object.groupBy(matches, (entry) =>
        countOfEntry(entry) ? 'picked' : 'others',
      )
      // The sort is stable, so equal counts keep their order. Entries A, B, C and D with counts 0,
      // 2, 0 and 5 become D, B, A, C.
      return [...picked.toSorted((a, b) => countOfEntry(b) - countOfEntry(a)), ...others]
    }

    // Finds the record behind a stored pick. The result is undefined if the member is gone or the
    // agent or squad is no longer offered.
    const recordOf = ({ type, id }: (typeof ranked)[number]): RecentAssignee | undefined => {
      if (type === 'member') {
        // Members are identified by `user_id`, here as well as in the counts.
        const member = members.find(({ user_id }) => user_id === id)
        return member && { type, member }
      }
      if (type === 'agent') {
        const agent = offered.agents.find((other) => other.id === id)
        return agent && { type, agent }
      }
      const squad = offered.squads.find((other) => other.id === id)
      return squad && { type, squad }
    }
    // Picks without a record are dropped before the list is cut to three, so a lost one is
    // replaced by the next in rank. A filter of spaces alone still shows the recent ones.
    return {
      recent: filter.trim() ? nobody : ranked.flatMap((pick) => recordOf(pick) ?? []).slice(0, RECENT),
      filteredMembers: choose(members, 'member', ({ user_id }) => user_id),
      filteredAgents: choose(offered.agents, 'agent', ({ id }) => id),
      filteredSquads: choose(offered.squads, 'squad', ({ id }) => id),
    }
  }, [ranking, members, offered, filter, nameMatches])
}
