import type { Call } from '../engine/call.ts'
import { change, type News } from '../engine/write.ts'
import { issues, type StoredIssue } from './issue.ts'

const internal = new Set(['priority_rank', 'status_before_duplicate', 'duplicate_of_id'])

/**
 * Returns the event of a changed issue. It contains the changed fields and always the status, so that clients can
 * update their lists without a request.
 */
export function updateNews(next: StoredIssue, held: StoredIssue, more: Record<string, unknown> = {}): News[] {
  const issue: Record<string, unknown> = { id: next.id }
  for (const [field, value] of Object.entries(next))
    if (!internal.has(field) && value !== held[field]) issue[field] = value
  const { revision, updated_at, status, status_category } = next
  Object.assign(issue, { revision, updated_at, status, status_category })
  const flags = {
    status_changed: next.status !== held.status,
    parent_changed: next.parent_issue_id !== held.parent_issue_id,
    stage_changed: next.stage !== held.stage,
    title_changed: next.title !== held.title,
    assignee_changed: next.assignee_id !== held.assignee_id,
    project_changed: next.project_id !== held.project_id,
  }
  const payload = { issue, ...Object.fromEntries(Object.entries(flags).filter(([, on]) => on)), ...more }
  const news: News[] = [{ type: 'issue:updated', payload, projectId: next.project_id }]
  if (flags.project_changed)
    news.push({
      type: 'issue:deleted',
      payload: { issue_id: next.id },
      projectId: held.project_id,
      hiddenInProjectId: next.project_id,
    })
  return news
}

interface Facet {
  type: string
  facet: (issue: StoredIssue) => Record<string, unknown>
  fields?: Partial<StoredIssue>
}

/**
 * For changes to data that belongs to an issue but is not one of its fields. Increases its revision and sends the
 * complete data.
 */
export function touchIssue(call: Call, issue: StoredIssue, { type, facet, fields: own = {} }: Facet) {
  const next = change(call, issues, issue.id, {
    always: true,
    fields: ({ updated_at }) => ({ updated_at, ...own }),
    announce: (stored) => [
      {
        type,
        payload: { issue_id: issue.id, ...facet(stored), issue_revision: stored.revision },
        projectId: stored.project_id,
      },
    ],
  })
  return { ...facet(next), issue_revision: next.revision }
}
