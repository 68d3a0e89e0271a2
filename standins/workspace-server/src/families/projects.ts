import type { Project } from '@quorvel/core/types/project.ts'
import type { WorkspaceCall } from '../engine/call.ts'
import { anything, day, initially, oneOf, optional, text } from '../engine/fields.ts'
import { canSee, sightOfCall } from '../engine/people.ts'
import type { Stored } from '../engine/records.ts'
import { table } from '../engine/table.ts'

export type StoredProject = Omit<Project, 'archived_at' | 'updated_at'> & Stored & { workspace_id: string }

export const projects = table<StoredProject>({
  kind: 'project',
  path: '/api/projects',
  list: 'projects',
  fields: {
    title: text(1, 200),
    description: optional(text()),
    icon: optional(text()),
    status: initially('planned', oneOf('planned', 'in_progress', 'paused', 'completed', 'cancelled')),
    priority: initially('none', oneOf('urgent', 'high', 'medium', 'low', 'none')),
    lead_type: optional(oneOf('member', 'agent')),
    lead_id: optional(text(1)),
    visibility: initially('workspace', oneOf('workspace', 'private')),
    workflow_id: optional(text(1)),
    start_date: optional(day),
    due_date: optional(day),
    settings: optional(anything),
  },
  read: (call, project) => !project || canSee(sightOfCall(call), project.id),
  event: 'project',
  filters: ['status'],
  archives: true,
  show: showProject,
})

function showProject({ store }: Pick<WorkspaceCall, 'store'>, project: StoredProject) {
  const counts = store.db.get<{ issues: number; done: number }>(
    `SELECT count(*) AS issues, count(*) FILTER (WHERE status_category IN ('done', 'closed')) AS done
     FROM issues WHERE workspace_id = ? AND project_id = ?`,
    [project.workspace_id, project.id],
  )
  return { ...project, issue_count: counts?.issues ?? 0, done_count: counts?.done ?? 0 }
}

export const projectRoutes = projects.routes
