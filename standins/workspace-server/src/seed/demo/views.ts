/*
 * Stores a handful of saved issue views and pins two of them for one user. Each view goes through
 * one helper that fills in what most views share, and the returned records supply the ids for the
 * pins, so the pinned views have to be saved first.
 */
import { records } from '../../engine/records.ts'
import { insert } from '../../engine/write.ts'
import type { Cast } from './cast.ts'
import type { PersonKey } from './people.ts'
import type { Shelves } from './shelves.ts'

/**
 * The optional fields are left out where the defaults of the helper below apply.
 */
interface View {
  name: string
  query: object
  display: object
  scope_type?: 'my' | 'project'
  scope_id?: string
  visibility?: 'private'
}

/**
 * Adds saved views of every kind: shared and private, for the workspace, a project and the user's own issues, and
 * one with advanced filters.
 */
export function saveViews(cast: Cast, { projects }: Shelves): void {
  const call = cast.as('mira')
  // The view is spread last, so its own visibility and scope replace the defaults. Without them, a
  // view is shared with the whole workspace.
  const save = (person: PersonKey, view: View) =>
    insert(cast.as(person), records('issue_view'), {
      workspace_id: call.workspace.id,
      owner_id: cast.actor(person).id,
      visibility: 'workspace',
      scope_type: 'workspace',
      definition_version: 1,
      ...view,
    })
  // Takes one or more values, so that a single condition can accept several, such as both overdue
  // and today.
  const condition = (id: string, field: string, ...values: string[]) => ({
    type: 'condition',
    id,
    field,
    negated: false,
    values,
  })

  // This view and the next are kept in variables because their ids are needed for the pins.
  const blockers = save('mira', {
    name: 'Release 5.0 blockers',
    query: {
      projectFilters: [projects.mobile],
      priorityFilters: ['urgent', 'high'],
      statusFilters: ['todo', 'in_progress', 'in_review'],
    },
    display: { viewMode: 'list', grouping: 'status' },
  })
  const atWork = save('mira', {
    name: 'Agents at work',
    query: { agentRunningFilter: true },
    display: { viewMode: 'list', grouping: 'assignee' },
  })
  // One matching condition is enough, so an urgent issue appears even without a due date.
  save('mira', {
    name: 'Needs a look today',
    visibility: 'private',
    query: {
      advancedFilter: {
        type: 'group',
        id: 'root',
        match: 'any',
        children: [condition('due', 'dueDate', 'overdue', 'today'), condition('urgent', 'priority', 'urgent')],
      },
    },
    display: { viewMode: 'list', grouping: 'status' },
  })
  save('mira', {
    name: 'Due this week',
    scope_type: 'my',
    visibility: 'private',
    query: { dueDateFilters: ['this_week'] },
    display: { viewMode: 'list', sortBy: 'due_date', sortDirection: 'asc' },
  })
  // Belongs to another user but keeps the default visibility, so it is shared.
  save('jonas', {
    name: 'Nobody’s yet',
    scope_type: 'project',
    scope_id: projects.mobile,
    query: { includeNoAssignee: true },
    display: { viewMode: 'board' },
  })

  // The pins belong to the user of the call, and their positions start at 1 in the order of this
  // list.
  for (const [index, { id }] of [blockers, atWork].entries())
    insert(call, records('pin'), {
      workspace_id: call.workspace.id,
      owner_id: call.userId,
      item_type: 'view',
      item_id: id,
      position: index + 1,
    })
}
