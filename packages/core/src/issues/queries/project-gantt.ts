import { api } from '../../api/client.ts'
import type { ActorType } from '../../types/actor.ts'
import type { Issue } from '../../types/issue.ts'

const PAGE = 100
/** A chart with more bars is unreadable, and each change of an issue refetches it. */
export const PROJECT_GANTT_MAX_ISSUES = 2000

/** All issues of a project that have a date. */
export async function fetchProjectGanttIssues(
  projectId: string,
  assigneeTypes: readonly ActorType[] = [],
): Promise<Issue[]> {
  // An issue that moves between two requests can be on both pages, so duplicates are removed.
  const collected = new Map<string, Issue>()
  const here = api.here()
  for (let offset = 0; offset < PROJECT_GANTT_MAX_ISSUES; offset += PAGE) {
    const { issues, total } = await here.listIssues({
      project_id: projectId,
      scheduled: true,
      ...(assigneeTypes.length > 0 && { assignee_types: [...assigneeTypes] }),
      limit: PAGE,
      offset,
    })
    for (const issue of issues) collected.set(issue.id, issue)
    if (issues.length < PAGE || offset + issues.length >= total) break
  }
  return [...collected.values()]
}
