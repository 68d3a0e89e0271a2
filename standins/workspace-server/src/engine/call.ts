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

/** A request of someone signed in. */
export interface UserCall extends OpenCall {
  user: User & Stored
  sessionId: string
}

/** Who acts in which workspace: a member through a request, or an agent at work. Every write of the workspace's data takes one. */
export interface Call {
  store: Store
  workspace: Workspace & Stored
  role: MemberRole
  actor: ActorRef
  /** The person acting, or the one whom the agent works for. */
  userId: string
}

/** A request of a member in their workspace. */
export interface WorkspaceCall extends Call, UserCall {}

const ranks: Record<MemberRole, number> = { guest: 0, member: 1, admin: 2, owner: 3 }

export const atLeast = (call: { role: MemberRole }, role: MemberRole): boolean => ranks[call.role] >= ranks[role]
