import type { Project } from '@quorvel/core/types/project.ts'
import type { WorkspaceCall } from '../engine/call.ts'
import { anything, day, initially, list, oneOf, optional, text } from '../engine/fields.ts'
import { canSee, sightOfCall } from '../engine/people.ts'
import type { Stored } from '../engine/records.ts'
import { inWorkspace } from '../engine/routes.ts'
import { table } from '../engine/table.ts'
import { without } from '../engine/without.ts'
import { remove } from '../engine/write.ts'
import { updateIssue } from '../issues/edit.ts'
import { noteChange } from '../issues/issue.ts'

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
    member_ids: optional(list(text(1))),
  },
  read: (call, project) => !project || canSee(sightOfCall(call), project.id),
  event: 'project',
  filters: ['status'],
  only: ['list', 'get', 'create', 'patch', 'archive', 'restore'],
  show: showProject,
  after(call, project, held) {
    noteChange(call.store, 'project', project)
    if (!held) addMembers(call, project, [call.userId, ...((project['member_ids'] as string[] | undefined) ?? [])])
  },
})

/** Private projects are seen by their members only. */
export function addMembers({ store }: Pick<WorkspaceCall, 'store'>, project: StoredProject, userIds: string[]): void {
  for (const userId of userIds)
    store.db.run(`INSERT OR IGNORE INTO links (kind, from_id, to_id, created_at) VALUES ('project_member', ?, ?, ?)`, [
      project.id,
      userId,
      store.now(),
    ])
}

function showProject({ store }: Pick<WorkspaceCall, 'store'>, project: StoredProject) {
  const counts = store.db.get<{ issues: number; done: number }>(
    `SELECT count(*) AS issues, count(*) FILTER (WHERE status_category IN ('done', 'closed')) AS done
     FROM issues WHERE project_id = ?`,
    [project.id],
  )
  return { ...without(project, 'member_ids'), issue_count: counts?.issues ?? 0, done_count: counts?.done ?? 0 }
}

export const projectRoutes = [
  ...projects.routes,
  inWorkspace(
    'DELETE /api/projects/:id',
    (call) => {
      const { store, workspace, params } = call
      const id = params['id'] ?? ''
      store.commit(() => {
        const held = remove(call, projects, id, {
          workspaceId: workspace.id,
          may: () => canSee(sightOfCall(call), id),
          announce: () => [{ type: 'project:deleted', payload: { project_id: id } }],
        })
        noteChange(store, 'project', held, true)
        // Its issues stay, outside of any project.
        const left = store.db.all<{ id: string }>('SELECT id FROM issues WHERE project_id = ?', [id])
        for (const issue of left) updateIssue(call, issue.id, { project_id: null })
        store.db.run(`DELETE FROM links WHERE kind = 'project_member' AND from_id = ?`, [id])
      })
    },
    'member',
  ),
]
