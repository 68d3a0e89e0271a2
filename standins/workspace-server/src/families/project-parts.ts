/*
 * Serves what hangs on a single project: members, subscription, resources, activity and progress,
 * plus the owner's routes for joining and for an overview of private projects. Most handlers first
 * get the project through `found`, which also checks that the caller can see it, and changes to
 * other people's access go through `managed`, which builds on it. Members and subscribers are rows
 * in `links` that start at the project. Member changes write these rows first and then announce
 * the project in the same commit.
 */
import { atLeast, type WorkspaceCall } from '../engine/call.ts'
import { flag, list, readFields, text } from '../engine/fields.ts'
import { findHere } from '../engine/find-here.ts'
import { canSee, memberships, membershipOf, sightOf, sightOfCall, users } from '../engine/people.ts'
import { forbidden, gone, refuse } from '../engine/refusal.ts'
import { forMembers, inWorkspace } from '../engine/routes.ts'
import { change, remove, tell } from '../engine/write.ts'
import { identifierOf } from '../issues/issue.ts'
import { forecastOf, progressHistory } from '../projects/progress-history.ts'
import { addMembers, progressOf, projects, removeMember, type StoredProject } from '../projects/projects.ts'
import {
  addResource,
  checkResource,
  projectNews,
  resourceFields,
  resources,
  showResource,
} from '../projects/resources.ts'

/**
 * A project that is missing, belongs to another workspace or is hidden from the caller gets the
 * same answer, so a caller can't learn that a hidden project exists.
 */
function found(call: WorkspaceCall): StoredProject {
  const project = projects.find(call.store, call.params['id'] ?? '')
  return project?.workspace_id === call.workspace.id && canSee(sightOfCall(call), project.id)
    ? project
    : gone('project')
}

const memberIds = ({ store }: WorkspaceCall, project: StoredProject) =>
  store.db
    .all<{ to_id: string }>(
      `SELECT to_id FROM links WHERE kind = 'project_member' AND from_id = ? ORDER BY created_at, to_id`,
      [project.id],
    )
    .map(({ to_id }) => to_id)

function showMembers(call: WorkspaceCall, project: StoredProject) {
  const members = memberIds(call, project).map((user_id) => ({ user_id }))
  // The creator counts as the manager unless a member leads the project. With such a lead
  // `manager_id` is null, and readers take the lead from the project itself.
  const isLed = project.lead_type === 'member' && project.lead_id
  return { members, total: members.length, manager_id: isLed ? null : (project['creator_id'] ?? null) }
}

/**
 * Returns the project if the user may manage its access. Admins can do so for all projects, the lead for private
 * ones. If the lead is an agent, its creator can.
 */
function managed(call: WorkspaceCall): StoredProject {
  const project = found(call)
  // A project without a lead falls back to its creator too, just like one that an agent leads.
  // Being the manager is not enough for a project that isn't private: there the caller must be an
  // admin.
  const manager = project.lead_type === 'member' ? project.lead_id : project['creator_id']
  const may = atLeast(call, 'admin') || (project.visibility === 'private' && manager === call.userId)
  return may ? project : forbidden('change who sees this project')
}

/** A page starts after the time and row id of the last entry, because several entries can have the same time. */
const activity = (call: WorkspaceCall) => {
  const { store, workspace, query } = call
  // A missing, zero or non-numeric limit becomes 30, and 250 is cut to 100.
  const limit = Math.min(100, Number(query.get('limit')) || 30)
  // The cursor has the form `time|row id`. Without one, the time is a character that sorts after
  // every digit, so the first page starts at the newest entry.
  const [time = '', place = ''] = (query.get('before') ?? '\uFFFF').split('|')
  const rows = store.db.all<{ details: string; number: number; created_at: string; place: number }>(
    `SELECT activities.id, actor_type, actor_id, action, details, activities.created_at, activities.rowid AS place, issue_id, number,
       title AS issue_title, status AS issue_status
     FROM activities JOIN issues ON issues.id = issue_id
     WHERE project_id = ? AND (activities.created_at, activities.rowid) < (?, ?)
     ORDER BY activities.created_at DESC, activities.rowid DESC LIMIT ?`,
    [found(call).id, time, Number(place), limit],
  )
  // `place` and `number` are taken out of the row because they serve the cursor and the issue
  // identifier. `details` is stored as JSON text and is parsed here.
  const entries = rows.map(({ details, number, place: _place, ...row }) => ({
    ...row,
    details: JSON.parse(details) as unknown,
    issue_identifier: identifierOf({ workspace }, { number }),
  }))
  const last = rows.at(-1)
  // A cursor is sent when the page is full. With exactly 30 entries and a limit of 30, the client
  // gets a cursor, and the next page is then empty and has none.
  return { entries, ...(last && rows.length === limit && { next_cursor: `${last.created_at}|${last.place}` }) }
}

/**
 * Closed issues don't count towards the scope. Of five issues with one closed and two done, the
 * scope is 4 and 2 are completed.
 */
const counts = `count(*) FILTER (WHERE status_category <> 'closed') AS scope, count(*) FILTER (WHERE status_category = 'done') AS completed`

/**
 * The forecast is worked out from the same history that is sent, measured at the store's clock. An
 * issue with two labels counts in both label groups, so those scopes can add up to more than the
 * project's. Issues without a label form a group whose `label_id` is null, and groups with nothing
 * but closed issues are dropped.
 */
function progress(call: WorkspaceCall) {
  const { store } = call
  const project = found(call)
  const history = progressHistory(store, project)
  return {
    progress: progressOf(store, project.id),
    history,
    forecast: forecastOf(history, Date.parse(store.now())),
    by_assignee: store.db.all(
      `SELECT assignee_type, assignee_id, ${counts} FROM issues WHERE project_id = ? GROUP BY 1, 2 HAVING scope > 0 ORDER BY scope DESC`,
      [project.id],
    ),
    by_label: store.db.all(
      `SELECT label_id, ${counts} FROM issues LEFT JOIN issue_labels ON issue_id = issues.id
       WHERE project_id = ? GROUP BY 1 HAVING scope > 0 ORDER BY scope DESC`,
      [project.id],
    ),
  }
}

export const projectPartRoutes = [
  inWorkspace('GET /api/projects/:id/members', (call) => showMembers(call, found(call))),
  inWorkspace('POST /api/projects/:id/members', (call) => {
    const { user_ids } = readFields({ user_ids: list(text(1)) }, call.body, true) as { user_ids: string[] }
    return call.store.commit(() => {
      const project = managed(call)
      const known = memberships.list(call.store, { workspaceId: call.workspace.id }).map(({ owner_id }) => owner_id)
      // One unknown id refuses the whole request before anybody is added.
      if (user_ids.some((id) => !known.includes(id)))
        refuse(422, 'This person is not in the workspace.', { code: 'not_a_member' })
      addMembers(call, project, user_ids)
      // The project's own fields stay as they are, because members are kept as links. The call is
      // made for its announcement.
      change(call, projects, project.id, { always: true, fields: () => ({}), announce: projectNews })
      return showMembers(call, project)
    })
  }),
  inWorkspace('DELETE /api/projects/:id/members/:userId', (call) =>
    call.store.commit(() => {
      const { store, workspace, params } = call
      const { userId = '' } = params
      // People may leave a project that they can see, but removing somebody else needs the right
      // to manage its access.
      const project = userId === call.userId ? found(call) : managed(call)
      const { id } = project
      removeMember(call, project, userId)
      change(call, projects, id, { always: true, fields: () => ({}), announce: projectNews })
      // This must come after the removal, because it asks what the person can see now. Somebody
      // without a role in the workspace, or who still sees the project, gets no further news.
      const role = membershipOf(store, workspace.id, userId)?.role
      if (!role || canSee(sightOf(store, workspace.id, userId, role), id)) return
      // For somebody who can't see the project any more, its issues have disappeared.
      const lost = store.db.all<{ id: string }>('SELECT id FROM issues WHERE project_id = ?', [id])
      // The issues still exist, so this news goes to the removed person alone. Sent to others, it
      // would make their pages drop issues that they can still see.
      tell(
        call,
        lost.map((issue) => ({ type: 'issue:deleted', payload: { issue_id: issue.id }, userIds: [userId] })),
      )
    }),
  ),
  inWorkspace(
    'POST /api/projects/:id/join',
    (call) => {
      // The lookup goes through `findHere` and not `found`, so this handler makes no visibility
      // check of its own. The owner role is what admits the caller.
      const project = findHere(call, projects)
      return call.store.commit(() => {
        addMembers(call, project, [call.userId])
        change(call, projects, project.id, { always: true, fields: () => ({}), announce: projectNews })
      })
    },
    'owner',
  ),
  inWorkspace(
    'GET /api/projects/private-overview',
    (call) => ({
      projects: projects
        .list(call.store, { workspaceId: call.workspace.id })
        .filter(({ visibility }) => visibility === 'private')
        .map((project) => {
          // The ids are read once per project and answer both whether the caller is a member and
          // who the members are. A member without a user record is listed with an empty name.
          const ids = memberIds(call, project)
          return {
            id: project.id,
            title: project.title,
            icon: project.icon ?? null,
            archived_at: project.archived_at ?? null,
            is_member: ids.includes(call.userId),
            lead_type: project.lead_type ?? null,
            lead_id: project.lead_id ?? null,
            members: ids.map((user_id) => ({ user_id, name: users.find(call.store, user_id)?.name ?? '' })),
          }
        }),
    }),
    'owner',
  ),

  inWorkspace('GET /api/projects/:id/subscription', (call) => ({
    subscribed:
      call.store.db.get(
        `SELECT 1 AS found FROM links WHERE kind = 'project_subscriber' AND from_id = ? AND to_id = ?`,
        [found(call).id, call.userId],
      ) !== undefined,
  })),
  inWorkspace('PUT /api/projects/:id/subscription', (call) => {
    const { subscribed } = readFields({ subscribed: flag }, call.body, true) as { subscribed: boolean }
    const same = [found(call).id, call.userId]
    // Both directions can be repeated: subscribing again leaves the existing link alone, and
    // unsubscribing without a link deletes nothing.
    if (subscribed)
      call.store.db.run(
        `INSERT OR IGNORE INTO links (kind, from_id, to_id, created_at) VALUES ('project_subscriber', ?, ?, ?)`,
        [...same, call.store.now()],
      )
    else call.store.db.run(`DELETE FROM links WHERE kind = 'project_subscriber' AND from_id = ? AND to_id = ?`, same)
    return { subscribed }
  }),

  inWorkspace('GET /api/projects/:id/resources', (call) => {
    const all = resources.list(call.store, { parentId: found(call).id }).map((resource) => showResource(resource))
    return { resources: all, total: all.length }
  }),
  forMembers('POST /api/projects/:id/resources', (call) => showResource(addResource(call, found(call), call.body))),
  forMembers('PATCH /api/projects/:id/resources/:resourceId', (call) =>
    showResource(
      change(call, resources, call.params['resourceId'] ?? '', {
        workspaceId: call.workspace.id,
        // The resource must belong to the project in the path, and the caller must be able to see
        // that project. Otherwise a resource id from another project would work under this path.
        may: ({ parent_id }) => parent_id === found(call).id,
        fields: () => checkResource(call.store, readFields(resourceFields, call.body, true)),
        announce: ({ parent_id }) => projectNews({ id: parent_id }),
      }),
    ),
  ),
  forMembers(
    'DELETE /api/projects/:id/resources/:resourceId',
    (call) =>
      void remove(call, resources, call.params['resourceId'] ?? '', {
        workspaceId: call.workspace.id,
        may: ({ parent_id }) => parent_id === found(call).id,
        announce: ({ parent_id }) => projectNews({ id: parent_id }),
      }),
  ),

  inWorkspace('GET /api/projects/:id/activity', activity),
  inWorkspace('GET /api/projects/:id/progress', progress),
]
