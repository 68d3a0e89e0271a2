import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import { agentListOptions } from '../../agents/agent-list.ts'
import { agentTaskSnapshotOptions } from '../../agents/agent-lists.ts'
import { deriveIssueSurfaceActivity } from '../../agents/issue-tasks.ts'
import { squadListOptions } from '../../squads/squad-list.ts'
import { useCurrentMember } from '../../workspace/members.ts'
import type { IssueFilterFields } from '../filters/filter-fields.ts'
import { advancedFilterUsesField } from '../filters/filter-tree.ts'
import type { IssueRelationContext } from '../filters/match-dimensions.ts'
import { issueUnreadOptions, subscribedIssuesOptions } from '../queries/issue-side-records.ts'
import type { FilterSource } from './filter-dependency.ts'

export interface FilterFacts {
  workingIssueIDs?: ReadonlySet<string>
  activeIssueIDs?: ReadonlySet<string>
  unreadIssueIDs?: ReadonlySet<string>
  relationContext?: IssueRelationContext
  workingSource: FilterSource
  unreadSource: FilterSource
  /** The loading state of data for the selected relations. */
  relationSources: readonly FilterSource[]
}

/** Additional data that filters need. Each part is loaded only when a filter uses it. */
export function useFilterFacts(
  ws: string,
  view: IssueFilterFields,
  { filtersHere, showsWork }: { filtersHere: boolean; showsWork: boolean },
): FilterFacts {
  const usesRelation = filtersHere && usesRelations(view)
  const asksFor = (relation: string) =>
    usesRelation && (view.relationFilters.includes(relation) || view.advancedFilter !== null)
  const needsRuns = view.agentRunningFilter || (filtersHere && view.agentIdleFilter) || showsWork

  const runs = useQuery(agentTaskSnapshotOptions(needsRuns ? ws : ''))
  const unread = useQuery(issueUnreadOptions(view.unreadFilter ? ws : ''))
  const subscribed = useQuery(subscribedIssuesOptions(asksFor('subscribed') ? ws : ''))
  const agents = useQuery(agentListOptions(asksFor('my_agents') ? ws : ''))
  const squads = useQuery(squadListOptions(asksFor('my_agents') ? ws : ''))
  const { userId } = useCurrentMember(ws)

  const work = useMemo(() => {
    if (!runs.data) return undefined
    const { activityByIssueId, runningIssueIds } = deriveIssueSurfaceActivity(runs.data)
    return { running: runningIssueIds, active: new Set(activityByIssueId.keys()) }
  }, [runs.data])
  const unreadIssueIDs = useMemo(
    () => unread.data && new Set(unread.data.map(({ issue_id }) => issue_id)),
    [unread.data],
  )
  const relationContext = useMemo((): IssueRelationContext | undefined => {
    if (!userId) return undefined
    const isMember = ({ members = [] }: { members?: { member_id: string }[] }) =>
      members.some(({ member_id }) => member_id === userId)
    return {
      userId,
      ...(subscribed.data && { subscribedIssueIds: new Set(subscribed.data) }),
      ...(agents.data && {
        myAgentIds: new Set(agents.data.flatMap(({ id, owner_id }) => (owner_id === userId ? [id] : []))),
      }),
      ...(squads.data && { mySquadIds: new Set(squads.data.flatMap((squad) => (isMember(squad) ? [squad.id] : []))) }),
    }
  }, [userId, subscribed.data, agents.data, squads.data])

  return {
    workingIssueIDs: work?.running,
    activeIssueIDs: work?.active,
    unreadIssueIDs,
    relationContext,
    workingSource: runs,
    unreadSource: unread,
    relationSources: [
      ...(asksFor('subscribed') ? [subscribed] : []),
      ...(asksFor('my_agents') ? [agents, squads] : []),
    ],
  }
}

const usesRelations = ({ relationFilters, advancedFilter }: IssueFilterFields) =>
  relationFilters.length > 0 || advancedFilterUsesField(advancedFilter, 'relation')
