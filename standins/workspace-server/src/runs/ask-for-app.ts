/*
 * Plays the two halves of a run that needs an app. askForApp raises a request on a personal
 * account, either to send a mail or to connect a calendar, and useApp later finds that request by
 * the run's id and acts on its status. The decision has to fall between the two, because useApp
 * treats each status other than 'approved' as declined.
 */
import { raiseRequest, requestOfRun } from '../apps/requests.ts'
import { recordAppCall } from './app-calls.ts'
import { type Run, say } from './practice-run.ts'

const mail = { toolkit_slug: 'practice_mail', tool_slug: 'PRACTICE_MAIL_SEND_EMAIL' }

/** Requests permission to send a message, or to use an account that is not connected yet. */
export function askForApp({ call, id, agentId, issue, chatSessionId }: Run, course: 'send' | 'connect'): void {
  const subject = issue?.title ?? 'Our conversation'
  // A run without an issue or a chat leaves the key out instead of storing it as undefined.
  const shared = {
    account_scope: 'personal',
    agent_id: agentId,
    task_id: id,
    ...(issue && { issue_id: issue.id }),
    ...(chatSessionId && { chat_session_id: chatSessionId }),
  } as const
  if (course === 'send')
    raiseRequest(
      call,
      {
        ...shared,
        ...mail,
        kind: 'action',
        action_class: 'send',
        summary: 'Tell the customer what has changed.',
        arguments: { to: 'customer@example.com', subject, body: 'The fix is on its way.' },
      },
      { issue, title: 'An agent wants to send a message' },
    )
  else
    raiseRequest(
      call,
      { ...shared, kind: 'connect', toolkit_slug: 'practice_calendar', summary: 'To see when the team has time.' },
      { issue, title: 'An agent needs an account' },
    )
}

/** Continues after the user's decision, and records the app call that follows from it. */
export function useApp(run: Run, course: 'send' | 'connect'): void {
  const { call, id, agentId, issue } = run
  const request = requestOfRun(call.store, call.workspace.id, id)
  // Without a request nothing is recorded or said.
  if (!request) return
  const isApproved = request.status === 'approved'
  const tool =
    course === 'send' ? mail : { toolkit_slug: 'practice_calendar', tool_slug: 'PRACTICE_CALENDAR_LIST_EVENTS' }
  // Arguments approved by the user take precedence over those the agent proposed. A connect
  // request is raised without arguments, so its input can fall back to {}.
  const input = request.approved_arguments ?? request.arguments ?? {}
  // A declined send is still logged, as 'rejected'; a declined connect leaves no entry.
  if (isApproved || course === 'send')
    recordAppCall(call, {
      ...tool,
      outcome: isApproved ? 'ok' : 'rejected',
      account_scope: request.account_scope ?? 'personal',
      task_id: id,
      agent_id: agentId,
      issue_id: issue?.id,
    })
  if (isApproved) {
    say(run, { type: 'tool_use', tool: tool.tool_slug, call_id: 'app', input })
    say(run, { type: 'tool_result', tool: tool.tool_slug, call_id: 'app', output: 'Done' })
  } else say(run, { type: 'text', content: 'The request was declined, so I go on without it.' })
}
