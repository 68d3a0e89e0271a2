import type { MemberRole } from '@quorvel/core/types/workspace.ts'
import { atLeast, type OpenCall, type UserCall, type WorkspaceCall } from './call.ts'
import { membershipOf, users, workspaces } from './people.ts'
import { forbidden, refuse } from './refusal.ts'
import { noteUse, sessionOf } from './tokens.ts'

/** The return value is sent as JSON, a `Response` unchanged, and `undefined` as an empty response. */
export interface Route {
  method: string
  path: string
  answer: (call: OpenCall) => unknown
}

function route(line: string, answer: Route['answer']): Route {
  const [method = '', path = ''] = line.split(' ')
  return { method, path, answer }
}

/** A route without sign-in: `open('GET /api/config', …)`. */
export const open = (line: string, answer: (call: OpenCall) => unknown): Route => route(line, answer)

/** A route for everybody with a session. */
export const signedIn = (line: string, answer: (call: UserCall) => unknown): Route =>
  route(line, (call) => answer(withUser(call)))

/** A route for members of the request's workspace who have at least the given role. */
export function inWorkspace(line: string, answer: (call: WorkspaceCall) => unknown, role: MemberRole = 'guest'): Route {
  return route(line, (request) => {
    const call = withWorkspace(withUser(request))
    if (!atLeast(call, role)) forbidden()
    return answer(call)
  })
}

/** A route for members, but not for guests. */
export const forMembers = (line: string, answer: (call: WorkspaceCall) => unknown): Route =>
  inWorkspace(line, answer, 'member')

export const forAdmins = (line: string, answer: (call: WorkspaceCall) => unknown): Route =>
  inWorkspace(line, answer, 'admin')

export function withUser(call: OpenCall): UserCall {
  const token = call.request?.headers.get('authorization')?.replace(/^Bearer /i, '')
  const session = token && sessionOf(call.store, token)
  const user = session && users.find(call.store, session.user_id)
  // Only an invalid session may return 401, because the client then signs out and deletes its drafts.
  if (!session || !user) return refuse(401, 'Your session has ended. Sign in again.')
  if (session.kind === 'personal') noteUse(call.store, session.id)
  return { ...call, user, sessionId: session.id }
}

function withWorkspace(call: UserCall): WorkspaceCall {
  const named = call.request?.headers.get('x-workspace-id')
  const id = call.params['workspaceId'] ?? (named || call.query.get('workspace_id'))
  const slug = call.request?.headers.get('x-workspace-slug')
  if (!id && !slug) return refuse(400, 'The request names no workspace.')
  const workspace = id
    ? workspaces.find(call.store, id)
    : workspaces.list(call.store).find((candidate) => candidate.slug === slug)
  const membership = workspace && membershipOf(call.store, workspace.id, call.user.id)
  // The same response for both cases, so that nobody can find out which workspaces exist.
  if (!workspace || !membership) return refuse(403, 'You are not a member of this workspace.', { code: 'not_a_member' })
  return {
    ...call,
    workspace,
    role: membership.role,
    actor: { type: 'member', id: call.user.id },
    userId: call.user.id,
  }
}
