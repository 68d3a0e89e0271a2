/*
 * Keeps saved views of issue lists, and for each user the display preferences of a scope. The
 * views get their create, patch and delete routes from `table`, while the list is written by hand
 * here because it filters by visibility and scope. Preferences have no id in the API:
 * `preferenceOf` finds them by user and scope, for reading as well as for saving.
 */
import { atLeast, type WorkspaceCall } from '../engine/call.ts'
import { anything, initially, number, oneOf, optional, readFields, record, text } from '../engine/fields.ts'
import { records, type Stored } from '../engine/records.ts'
import { inWorkspace } from '../engine/routes.ts'
import { table } from '../engine/table.ts'
import { change, insert } from '../engine/write.ts'

interface View extends Stored {
  workspace_id: string
  owner_id: string
  name: string
  visibility: string
  scope_type: string
}

const scope = { scope_type: text(1, 40), scope_id: optional(text(1)) }

const views = table<View>({
  kind: 'issue_view',
  noun: 'view',
  path: '/api/issue-views',
  fields: {
    ...scope,
    name: text(1, 100),
    scope_variant: optional(text()),
    visibility: initially('private', oneOf('private', 'workspace')),
    definition_version: initially(1, number),
    query: initially({}, record),
    display: initially({}, record),
  },
  // The owner is the caller.
  given: ({ userId }) => ({ owner_id: userId }),
  read: ({ userId }, view) => !view || view.visibility === 'workspace' || view.owner_id === userId,
  // Owners may change their own views. Admins may also change those of others, but only if they
  // are shared with the workspace, so a private view stays with its owner.
  write: (call, view) =>
    !view || view.owner_id === call.userId || (view.visibility === 'workspace' && atLeast(call, 'admin')),
  event: 'issue_view',
  only: ['create', 'patch', 'delete'],
})

interface Preference extends Stored {
  owner_id: string
  scope_type: string
  scope_id?: string
  prefs: unknown
}
const preferences = records<Preference>('issue_view_preference', 'view preference')

/**
 * An absent, null or empty scope id all count as null here, so a preference for a whole scope type
 * is found whichever way the request leaves out the id.
 */
const preferenceOf = ({ store, workspace, userId }: WorkspaceCall, type: string | null, id: string | null) =>
  preferences
    .list(store, { workspaceId: workspace.id, ownerId: userId })
    .find((held) => held.scope_type === type && (held.scope_id ?? null) === (id || null))

const showPreference = ({ scope_type, scope_id, updated_at, prefs }: Preference) => ({
  scope_type,
  scope_id: scope_id ?? null,
  updated_at,
  prefs,
})

export const viewRoutes = [
  ...views.routes,
  inWorkspace('GET /api/issue-views', (call) => {
    const { store, workspace, query } = call
    const [type, id] = [query.get('scope_type'), query.get('scope_id')]
    // Without a type, or with 'all', the scope id is ignored and all views that the user can see
    // are returned.
    return views
      .list(store, { workspaceId: workspace.id })
      .filter((view) => view.visibility === 'workspace' || view.owner_id === call.userId)
      .filter((view) => !type || type === 'all' || (view.scope_type === type && (!id || view['scope_id'] === id)))
  }),
  inWorkspace('GET /api/issue-view-preferences', (call) => {
    const [scope_type, scope_id] = [call.query.get('scope_type'), call.query.get('scope_id')]
    const held = preferenceOf(call, scope_type, scope_id)
    // A scope without saved preferences gets an empty answer in the same shape. Nothing is stored
    // by reading.
    return held ? showPreference(held) : { scope_type, scope_id, updated_at: '', prefs: {} }
  }),
  inWorkspace('PUT /api/issue-view-preferences', (call) => {
    const { scope_type, scope_id, prefs } = readFields({ ...scope, prefs: anything }, call.body, true) as {
      scope_type: string
      scope_id?: string
      prefs: unknown
    }
    // Looking for a held preference first keeps one record for each user and scope. A second save
    // for the same scope replaces `prefs` as a whole and doesn't merge it with the old one.
    const held = preferenceOf(call, scope_type, scope_id ?? null)
    return showPreference(
      held
        ? change(call, preferences, held.id, { fields: () => ({ prefs }) })
        : insert(call, preferences, {
            workspace_id: call.workspace.id,
            owner_id: call.userId,
            scope_type,
            ...(scope_id && { scope_id }),
            prefs,
          }),
    )
  }),
]
