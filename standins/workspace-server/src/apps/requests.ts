/*
 * Stores requests to connect an app or to allow an action, and carries the decision back to the
 * run that waits for it. A request starts as pending through insertRequest, or through
 * raiseRequest if the user should also get a notice. settleRequest stores a decision, announces it
 * and wakes the waiting task. Connecting an account settles the matching requests in the same way.
 */
import type { Call } from '../engine/call.ts'
import { membershipOf } from '../engine/people.ts'
import { records, type Stored } from '../engine/records.ts'
import type { Store } from '../engine/store.ts'
import { change, insert, type News, type Writer } from '../engine/write.ts'
import { notify, putIntoInbox } from '../issues/notices.ts'
import type { StoredIssue } from '../issues/issue.ts'

export interface StoredAppRequest extends Stored {
  workspace_id: string
  /** The member who has to decide. If a member requests a team account, that member. */
  owner_id: string
  kind?: 'action' | 'connect'
  status: string
  toolkit_slug?: string
  tool_slug?: string
  action_class?: string
  account_scope?: 'team' | 'personal'
  agent_id?: string
  issue_id?: string
  chat_session_id?: string
  /** The run that waits for the decision. */
  task_id?: string
  /**
   * Keeps the request out of settleConnectRequests, so connecting an account doesn't approve it.
   */
  adds_app?: boolean
  summary?: string
  arguments?: Record<string, unknown>
  approved_arguments?: Record<string, unknown>
  error?: string
  expires_at?: string
}
export const appRequests = records<StoredAppRequest>('app_request', 'request')

/**
 * The payload names the issue only if the request has one, and is empty otherwise.
 */
const newsOf = ({ issue_id, workspace_id }: StoredAppRequest): News[] => [
  { type: 'app_request:changed', payload: { ...(issue_id && { issue_id }) }, workspaceId: workspace_id },
]

export const isTeamRequest = ({ kind, account_scope, status }: StoredAppRequest): boolean =>
  kind === 'connect' && account_scope === 'team' && status === 'pending'

type NewRequest = Pick<StoredAppRequest, 'kind' | 'toolkit_slug' | 'account_scope'> & Partial<StoredAppRequest>

/**
 * The given fields come last, so they can replace any default, for example the owner when somebody
 * else has to decide. By default a request expires 24 hours after the store's current time.
 */
export const insertRequest = (call: Call, fields: NewRequest): StoredAppRequest =>
  insert<StoredAppRequest>(
    call,
    appRequests,
    {
      workspace_id: call.workspace.id,
      owner_id: call.userId,
      status: 'pending',
      expires_at: new Date(Date.parse(call.store.now()) + 86_400_000).toISOString(),
      ...fields,
    },
    newsOf,
  )

/** Creates an agent's request and notifies the user who started its run. */
export function raiseRequest(
  call: Call,
  fields: NewRequest,
  { issue, title }: { issue?: StoredIssue | undefined; title: string },
): StoredAppRequest {
  // The notice goes to call.userId, even if the fields name another owner. With an issue it is
  // sent as a notice about that issue; without one it needs the title to stand on its own in the
  // inbox.
  const request = insertRequest(call, fields)
  const type = fields.kind === 'connect' ? 'app_connect_requested' : 'app_action_requested'
  const details = { request_id: request.id, ...(fields.chat_session_id && { chat_session_id: fields.chat_session_id }) }
  if (issue) notify(call, issue, [call.userId], { type, details })
  else putIntoInbox(call, call.userId, { type, title, details })
  return request
}

/**
 * Doesn't look at the current status, so the caller has to make sure that the request is still
 * open. The decision is stored before the task gets a time, because the task's next step reads it.
 * Only a running task without next_at is woken: one that has ended, or already has a time, stays
 * as it is.
 */
export function settleRequest(by: Writer, id: string, fields: Partial<StoredAppRequest>): StoredAppRequest {
  const settled = change(by, appRequests, id, { fields: () => fields, announce: newsOf })
  // Continue the run. Its next step reads the decision.
  if (settled.task_id)
    by.store.db.run(`UPDATE tasks SET next_at = ? WHERE id = ? AND status = 'running' AND next_at IS NULL`, [
      by.store.now(),
      settled.task_id,
    ])
  return settled
}

/** Approves all requests that were waiting for the account that has just been connected. */
export function settleConnectRequests(
  by: Writer,
  account: { workspace_id: string; owner_id?: string; toolkit_slug: string },
) {
  // An account without an owner is a team account and approves matching team requests, whoever
  // owns them. A personal account approves only its owner's personal requests.
  const scope = account.owner_id ? 'personal' : 'team'
  for (const held of appRequests.list(by.store, { workspaceId: account.workspace_id }))
    if (
      held.kind === 'connect' &&
      held.status === 'pending' &&
      !held.adds_app &&
      held.toolkit_slug === account.toolkit_slug &&
      held.account_scope === scope &&
      (scope === 'team' || held.owner_id === account.owner_id)
    )
      settleRequest(by, held.id, { status: 'approved' })
}

/** Returns a run's latest request for an app, including the decision if there is one. */
export const requestOfRun = (store: Store, workspaceId: string, taskId: string): StoredAppRequest | undefined =>
  appRequests.list(store, { workspaceId }).findLast(({ task_id }) => task_id === taskId)

/**
 * A user without a membership has no role here and may not decide.
 */
export const mayDecideForTeam = ({ store, workspace, userId }: Call): boolean =>
  ['owner', 'admin'].includes(membershipOf(store, workspace.id, userId)?.role ?? '')
