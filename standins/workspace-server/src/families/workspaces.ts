/*
 * Handles requests to list, create, change, delete, leave and pin workspaces. Request bodies for
 * creating and changing pass through the field rules, and workspaces are sent back in the form
 * that `show` builds. Creating, deleting and leaving each group their steps in one `store.commit`,
 * with refusals placed before the writes they guard. A pin is stored on the membership rather than
 * on the workspace, so it differs from member to member.
 */
import type { Workspace } from '@quorvel/core/types/workspace.ts'
import { atLeast, type UserCall, type WorkspaceCall } from '../engine/call.ts'
import { anything, type Fields, list, optional, readFields, record, text } from '../engine/fields.ts'
import { forgetWorkspace } from '../engine/forget-workspace.ts'
import { membershipOf, memberships, workspaces } from '../engine/people.ts'
import type { Stored } from '../engine/records.ts'
import { forbidden, refuse } from '../engine/refusal.ts'
import { forAdmins, inWorkspace, signedIn } from '../engine/routes.ts'
import type { Store } from '../engine/store.ts'
import { change, insert, remove, type Writer } from '../engine/write.ts'
import { createDefaultWorkflow } from '../workflows/workflows.ts'
import { createBuiltInStatuses } from './statuses.ts'
import { without } from '../engine/without.ts'

/**
 * Hyphens may stand only between two groups, so "my-team-2" passes, while "-team", "team-" and
 * "my--team" are refused.
 */
const slug: Fields[string] = {
  read: (value) =>
    /^[a-z\d]+(-[a-z\d]+)*$/.test(String(value))
      ? { value }
      : { must: 'have small letters, digits and single hyphens only' },
}
/**
 * The first character must be a letter. Small letters are accepted and stored as capitals, so
 * "ab1" becomes "AB1" and "1ab" is refused.
 */
const prefix: Fields[string] = {
  read: (value) =>
    /^[A-Z][A-Z\d]{0,9}$/i.test(String(value))
      ? { value: String(value).toUpperCase() }
      : { must: 'have 1 to 10 letters or digits' },
}
const fields: Fields = {
  name: text(1, 100),
  slug,
  description: optional(text(0, 2000)),
  context: optional(text(0, 20_000)),
  issue_prefix: prefix,
  avatar_url: optional(text()),
  repos: optional(list(record)),
  settings: optional(anything),
}

type Held = Workspace & Stored

/**
 * The defaults come first in the spread, so stored settings and repos replace them. `pinned_at` is
 * present only if a user is given and that user has pinned the workspace.
 */
function show(store: Store, workspace: Held, userId?: string): Workspace {
  const pinned = userId && membershipOf(store, workspace.id, userId)?.pinned_at
  return { settings: {}, repos: [], ...without(workspace, 'revision'), ...(pinned && { pinned_at: pinned }) }
}

/**
 * When a workspace changes its own slug, `ownId` keeps it from colliding with itself. A new
 * workspace has no id yet, so it is compared with all of them.
 */
function refuseTakenSlug(store: Store, wanted: string, ownId?: string) {
  if (workspaces.list(store).some((other) => other.slug === wanted && other.id !== ownId))
    refuse(409, 'This workspace address is taken.', { code: 'slug_taken' })
}

/** Only owners can change the slug, because that breaks existing links to the workspace. */
function changedFields(call: WorkspaceCall): Partial<Held> {
  const values: Partial<Held> = readFields(fields, call.body, false)
  // An admin may send the current slug along with other changes, because an equal value needs
  // neither the owner role nor the search for duplicates.
  if (values.slug !== undefined && values.slug !== call.workspace.slug) {
    if (!atLeast(call, 'owner')) forbidden('change the address of a workspace')
    refuseTakenSlug(call.store, values.slug, call.workspace.id)
  }
  return values
}

/** Creates a workspace with its first owner and the built-in statuses. */
export function createWorkspace(
  by: Writer,
  input: { name: string; slug: string; issue_prefix: string },
  ownerId: string,
): Held {
  return by.store.commit(() => {
    // The check shares a commit with the insert and comes first, so a taken slug stops the work
    // before anything is written. The workspace must then be inserted before the rest, which needs
    // its id.
    refuseTakenSlug(by.store, input.slug)
    const workspace = insert<Held>(by, workspaces, input)
    insert(by, memberships, { workspace_id: workspace.id, owner_id: ownerId, role: 'owner' })
    createBuiltInStatuses(by, workspace.id)
    createDefaultWorkflow(by, workspace.id)
    return workspace
  })
}

/**
 * A membership whose workspace is not found adds an empty list to `flatMap`, so it drops out of
 * the result.
 */
const mine = ({ store, user }: UserCall) =>
  memberships
    .list(store, { ownerId: user.id })
    .flatMap(({ workspace_id }) => workspaces.find(store, workspace_id) ?? [])

export const workspaceRoutes = [
  signedIn('GET /api/workspaces', (call) => mine(call).map((workspace) => show(call.store, workspace, call.user.id))),

  signedIn('POST /api/workspaces', (call) => {
    const input = readFields({ name: text(1, 100), slug, issue_prefix: prefix }, call.body, true)
    return show(
      call.store,
      createWorkspace(call, input as Parameters<typeof createWorkspace>[1], call.user.id),
      call.user.id,
    )
  }),

  forAdmins('PATCH /api/workspaces/:workspaceId', (call) =>
    show(
      call.store,
      change<Held>(call, workspaces, call.workspace.id, {
        fields: () => changedFields(call),
        // The event is not tied to one member, so `show` gets no user id here and the payload
        // carries no `pinned_at`. The response below does include the caller's pin.
        announce: (next) => [{ type: 'workspace:updated', payload: { workspace: show(call.store, next) } }],
      }),
      call.userId,
    ),
  ),

  inWorkspace(
    'DELETE /api/workspaces/:workspaceId',
    (call) => {
      const { store, workspace } = call
      store.commit(() => {
        // The member ids are collected before anything is deleted, because the event must name the
        // people who belonged to the workspace.
        const people = memberships.list(store, { workspaceId: workspace.id }).map(({ owner_id }) => owner_id)
        forgetWorkspace(store, workspace.id)
        remove(call, workspaces, workspace.id, {
          announce: () => [{ type: 'workspace:deleted', payload: { workspace_id: workspace.id }, userIds: people }],
        })
      })
    },
    'owner',
  ),

  inWorkspace('POST /api/workspaces/:workspaceId/leave', (call) => {
    leave(call, call.userId)
  }),

  inWorkspace('PUT /api/workspaces/:workspaceId/pin', (call) => {
    const held = membershipOf(call.store, call.workspace.id, call.userId)
    // Only a literal `true` sets a pin, with the current time as its value. Any other value, or
    // none, clears it.
    const pinned = change(call, memberships, held?.id ?? '', {
      fields: () => ({ pinned_at: call.body['pinned'] === true ? call.store.now() : undefined }),
    })
    return { pinned_at: pinned.pinned_at ?? null }
  }),
]

/** Removes a member from the workspace. Fails for the last owner. */
export function leave(call: Writer & Required<Pick<Writer, 'workspace'>>, userId: string): void {
  const { store, workspace } = call
  store.commit(() => {
    const all = memberships.list(store, { workspaceId: workspace.id })
    const held = all.find(({ owner_id }) => owner_id === userId)
    // With two owners the count is 2, so the first may leave. The second then finds a count of 1
    // and is refused. Members with other roles skip this rule.
    if (held?.role === 'owner' && all.filter(({ role }) => role === 'owner').length === 1)
      refuse(409, 'You are the last owner. Make someone else an owner first.', { code: 'last_owner' })
    const payload = { user_id: userId, workspace_id: workspace.id }
    remove(call, memberships, held?.id ?? '', {
      announce: () => [
        // When the event is sent, the user is no longer a member, so it names them explicitly.
        { type: 'member:removed', payload, userIds: [userId], workspaceId: workspace.id },
      ],
    })
  })
}
