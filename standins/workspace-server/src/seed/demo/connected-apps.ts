/*
 * Seeds app accounts, gives agents access to apps, and raises requests in which agents ask people
 * for more. The accounts and the agents' apps are written first, then the requests, four of them
 * about actions or personal accounts and one about a team account that an agent needs. Everything
 * is stored under one clock set 40 minutes back. The issue LRK-473 and the whole cast must exist
 * beforehand.
 */
import { accounts, type StoredAppAccount } from '../../apps/accounts.ts'
import { insertRequest, raiseRequest } from '../../apps/requests.ts'
import { change, insert } from '../../engine/write.ts'
import { agents, type StoredAgent } from '../../families/agents.ts'
import { findIssue } from '../../issues/issue.ts'
import type { Cast } from './cast.ts'
import type { AgentKey, PersonKey } from './people.ts'

/**
 * The field named of is a key of the cast and not a column. Without it, the account gets no owner
 * and stands for the team.
 */
type AccountFields = Pick<StoredAppAccount, 'toolkit_slug' | 'status' | 'actions_blocked'> & { of?: PersonKey }

const held: AccountFields[] = [
  { toolkit_slug: 'practice_tables', status: 'active' },
  { toolkit_slug: 'amber_desk', status: 'expired' },
  { toolkit_slug: 'cobalt_ledger', status: 'active', actions_blocked: true },
  { of: 'mira', toolkit_slug: 'practice_mail', status: 'active' },
  { of: 'mira', toolkit_slug: 'birch_board', status: 'expired' },
  { of: 'mira', toolkit_slug: 'delta_post', status: 'revoked' },
  { of: 'jonas', toolkit_slug: 'practice_calendar', status: 'active' },
]

/**
 * Builds one entry of an agent's app list. Write access is the default, so reading alone has to be
 * asked for, as Otis does for practice_tables.
 */
const app = (toolkit_slug: string, account_scope: 'team' | 'personal', level: 'read' | 'write' = 'write') => ({
  toolkit_slug,
  account_scope,
  level,
})
/**
 * Agents that are missing here keep the apps they have.
 */
const appsOfAgents: Partial<Record<AgentKey, StoredAgent['apps']>> = {
  otis: [app('practice_mail', 'personal'), app('amber_desk', 'team'), app('practice_tables', 'team', 'read')],
  atlas: [app('cobalt_ledger', 'team'), app('practice_tables', 'team')],
  pico: [app('practice_calendar', 'personal')],
}

/** Adds accounts in every state, agents that use them, and a request of each kind. */
export function addConnectedApps(cast: Cast, now: Date): void {
  const { store } = cast.as('mira')
  const lately = new Date(now.getTime() - 40 * 60_000).toISOString()
  // The clock covers the whole of fill, so its rows share one time.
  store.during({ now: () => lately }, () => fill(cast))
}

function fill(cast: Cast): void {
  const call = cast.as('mira')
  // Taking of out of the fields keeps it from being written to the table; it only serves to look
  // up the owner's id.
  for (const { of, ...fields } of held)
    insert<StoredAppAccount>(call, accounts, {
      ...fields,
      workspace_id: call.workspace.id,
      ...(of && { owner_id: cast.actor(of).id }),
    })
  // Replaces the agent's list as a whole. Object.entries widens the keys to string, hence the cast
  // back to AgentKey.
  for (const [key, apps] of Object.entries(appsOfAgents))
    change(call, agents, cast.actor(key as AgentKey).id, { fields: () => ({ apps }) })

  // This request comes from a person and names no issue or agent, so it is inserted directly
  // instead of being raised from an issue.
  insertRequest(cast.as('tomas'), { kind: 'connect', toolkit_slug: 'harbour_signal', account_scope: 'team' })
  const issue = findIssue(call, 'LRK-473')
  // Makes the agent the actor and the person the user, so a request is raised by one on behalf of
  // the other. The remaining fields, such as the workspace, stay those of Mira's call.
  const asksFor = (key: AgentKey, person: PersonKey) => ({
    ...call,
    actor: cast.actor(key),
    userId: cast.actor(person).id,
  })
  const ofIssue = (key: AgentKey) => ({ agent_id: cast.actor(key).id, issue_id: issue.id })
  const send = { kind: 'action', toolkit_slug: 'practice_mail', tool_slug: 'PRACTICE_MAIL_SEND_EMAIL' } as const
  const title = 'An agent asks for an app'
  raiseRequest(
    asksFor('otis', 'mira'),
    {
      ...send,
      ...ofIssue('otis'),
      account_scope: 'personal',
      action_class: 'send',
      summary: 'Tell the three customers who reported it that the fix is out.',
      arguments: {
        to: ['ferry@north.example', 'desk@harbour.example'],
        subject: 'Fixed',
        body: 'It is in version 4.2.',
      },
    },
    { issue, title },
  )
  raiseRequest(
    asksFor('otis', 'jonas'),
    {
      ...send,
      ...ofIssue('otis'),
      account_scope: 'personal',
      action_class: 'send',
      summary: 'Ask the ferry line for its winter timetable.',
      arguments: { to: 'timetable@north.example', subject: 'Winter timetable' },
    },
    { issue, title },
  )
  // Mira has no practice_calendar account in the list above, though Jonas has one, and Pico's app
  // is set to personal scope.
  raiseRequest(
    asksFor('pico', 'mira'),
    {
      ...ofIssue('pico'),
      kind: 'connect',
      toolkit_slug: 'practice_calendar',
      account_scope: 'personal',
      summary: 'To find an hour in which the test phones are free.',
    },
    { issue, title },
  )
  // Atlas does not have practice_mail among its apps, so this request also asks to add it.
  raiseRequest(
    asksFor('atlas', 'mira'),
    {
      ...ofIssue('atlas'),
      kind: 'connect',
      adds_app: true,
      toolkit_slug: 'practice_mail',
      account_scope: 'personal',
      summary: 'To warn everyone before the servers restart.',
    },
    { issue, title },
  )
  raiseRequest(
    asksFor('fern', 'mira'),
    {
      ...ofIssue('fern'),
      kind: 'connect',
      toolkit_slug: 'harbour_signal',
      account_scope: 'team',
      summary: 'The crash reports arrive there.',
    },
    { issue, title },
  )
}
