import type { MemberRole } from '@quorvel/core/types/workspace.ts'
import { atLeast, type OpenCall, type UserCall, type WorkspaceCall } from './call.ts'
import { membershipOf, users, workspaces } from './people.ts'
import { forbidden, refuse } from './refusal.ts'
import { noteUse, sessionOf } from './tokens.ts'

/** What a handler gives back travels as JSON; a `Response` goes out as it is, and nothing as an empty answer. */
export interface Route {
  method: string
  path: string
  answer: (call: OpenCall) => unknown
}

function route(line: string, answer: Route['answer']): Route {
  const [method = '', path = ''] = line.split(' ')
  return { method, path, answer }
}

/** Answers anyone: `open('GET /api/config', …)`. */
export const open = (line: string, answer: (call: OpenCall) => unknown): Route => route(line, answer)

/** Answers whoever is signed in. */
export const signedIn = (line: string, answer: (call: UserCall) => unknown): Route =>
  route(line, (call) => answer(withUser(call)))

/** Answers members of the workspace that the request names, from the given role on. */
export function inWorkspace(line: string, answer: (call: WorkspaceCall) => unknown, role: MemberRole = 'guest'): Route {
  return route(line, (request) => {
    const call = withWorkspace(withUser(request))
    if (!atLeast(call, role)) forbidden()
    return answer(call)
  })
}

/** Leaves guests out. */
export const forMembers = (line: string, answer: (call: WorkspaceCall) => unknown): Route =>
  inWorkspace(line, answer, 'member')

export const forAdmins = (line: string, answer: (call: WorkspaceCall) => unknown): Route =>
  inWorkspace(line, answer, 'admin')

export function withUser(call: OpenCall): UserCall {
  const token = call.request?.headers.get('authorization')?.replace(/^Bearer /i, '')
  const session = token && sessionOf(call.store, token)
  const user = session && users.find(call.store, session.user_id)
  // The one reason for a 401: it signs the page out and deletes its drafts.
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
  // One answer for both, so that nobody learns which workspaces exist.
  if (!workspace || !membership) return refuse(403, 'You are not a member of this workspace.', { code: 'not_a_member' })
  return {
    ...call,
    workspace,
    role: membership.role,
    actor: { type: 'member', id: call.user.id },
    userId: call.user.id,
  }
}
