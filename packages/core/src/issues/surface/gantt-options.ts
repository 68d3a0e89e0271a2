/*
 * Builds the query options for a project's Gantt data. The assignee types are part of the key, so
 * each selection has its own cache entry, and nothing is fetched until both ids are set.
 */
import { queryOptions } from '@tanstack/react-query'
import { costlyRead } from '../../cache/rereads.ts'
import { issueKeys } from '../keys.ts'
import { fetchProjectGanttIssues } from '../queries/project-gantt.ts'
import type { IssueSurfaceQueryPlan } from './query-plan.ts'

/** The issues of a project that have a date. */
export const issueSurfaceGanttOptions = (
  ws: string,
  projectId: string,
  { queryFilter: { assignee_types: types } }: Pick<IssueSurfaceQueryPlan, 'queryFilter'>,
) =>
  queryOptions({
    queryKey: issueKeys.projectGantt(ws, projectId, types),
    queryFn: () => fetchProjectGanttIssues(projectId, types),
    enabled: ws !== '' && projectId !== '',
    meta: costlyRead,
  })
