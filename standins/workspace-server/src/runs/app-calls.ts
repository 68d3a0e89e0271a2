/*
 * Keeps a log of agents' calls to connected apps. recordAppCall writes one entry into the call's
 * workspace, and recordAppCalls sends a fixed practice set through it for one issue and task.
 * callsThrough and appCallsOf read the workspace's entries back, filter them by account or by
 * issue, and reverse the list. The owner_id that is set on writing a personal call is what
 * callsThrough later compares with the reader.
 */
import type { AppCall } from '@quorvel/core/api/endpoints/connected-apps.ts'
import type { Call } from '../engine/call.ts'
import { records, type Stored } from '../engine/records.ts'
import { insert } from '../engine/write.ts'

/** An agent's call to a connected app. Only the owner of a personal account can see the calls made with it. */
interface StoredAppCall extends Stored, Omit<AppCall, 'id' | 'created_at'> {}
const appCalls = records<StoredAppCall>('app_call', 'call')

const practiceCalls = [
  { toolkit_slug: 'practice_calendar', tool_slug: 'PRACTICE_CALENDAR_LIST_EVENTS', outcome: 'ok' },
  { toolkit_slug: 'practice_calendar', tool_slug: 'PRACTICE_CALENDAR_LIST_EVENTS', outcome: 'ok' },
  {
    toolkit_slug: 'practice_tables',
    tool_slug: 'PRACTICE_TABLES_READ_ROWS',
    outcome: 'error',
    error: 'No such table.',
  },
  { toolkit_slug: 'practice_mail', tool_slug: 'PRACTICE_MAIL_SEND_EMAIL', outcome: 'pending' },
]

export function recordAppCalls(
  call: Call,
  issue_id: string,
  task_id: string,
  agent_id: string,
  account_scope: AppCall['account_scope'] = 'team',
): void {
  // With the default scope each practice call is stored as a team call, so none of them gets an
  // owner_id.
  for (const one of practiceCalls) recordAppCall(call, { ...one, issue_id, task_id, agent_id, account_scope })
}

export function recordAppCall(call: Call, fields: Omit<AppCall, 'id' | 'created_at'>): void {
  // Spreading false adds no key, so a team entry has no owner_id at all, while a personal one
  // belongs to the user on whose behalf the call is made.
  insert<StoredAppCall>(call, appCalls, {
    ...fields,
    workspace_id: call.workspace.id,
    ...(fields.account_scope === 'personal' && { owner_id: call.userId }),
  })
}

/** Returns the calls that used an account, latest first. */
export const callsThrough = ({ store, workspace, userId }: Call, scope: string, slug: string): StoredAppCall[] =>
  appCalls
    .list(store, { workspaceId: workspace.id })
    .filter(
      ({ account_scope, toolkit_slug, owner_id }) =>
        account_scope === scope && toolkit_slug === slug && (scope === 'team' || owner_id === userId),
    )
    .toReversed()
    .slice(0, 50)

/** Returns the calls of an issue's runs, latest first. */
export const appCallsOf = ({ store, workspace }: Call, issueId: string): StoredAppCall[] =>
  appCalls
    .list(store, { workspaceId: workspace.id })
    .filter(({ issue_id }) => issue_id === issueId)
    .toReversed()
