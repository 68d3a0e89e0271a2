import type { ActorRef } from '@quorvel/core/types/actor.ts'
import type { User } from '@quorvel/core/types/user.ts'
import type { MemberRole, Workspace } from '@quorvel/core/types/workspace.ts'
import type { Stored } from './records.ts'
import type { Store } from './store.ts'

/** A request from anyone. */
export interface OpenCall {
  store: Store
  params: Record<string, string>
  query: URLSearchParams
  body: Record<string, unknown>
  request?: Request
}

/** A request with a valid session. */
export interface UserCall extends OpenCall {
  user: User & Stored
  sessionId: string
}

/** The author and workspace of a write: a member's request, or a running agent. Every write of workspace data needs one. */
export interface Call {
  store: Store
  workspace: Workspace & Stored
  role: MemberRole
  actor: ActorRef
  /** The acting person, or the one that the agent works for. */
  userId: string
}

/** A member's request in their workspace. */
export interface WorkspaceCall extends Call, UserCall {}

const ranks: Record<MemberRole, number> = { guest: 0, member: 1, admin: 2, owner: 3 }

export const atLeast = (call: { role: MemberRole }, role: MemberRole): boolean => ranks[call.role] >= ranks[role]
