import type { ActorRef } from '@quorvel/core/types/actor.ts'
import type { Call } from './call.ts'
import { membershipOf, workspaces } from './people.ts'
import type { Store } from './store.ts'

const platform: ActorRef = { type: 'system', id: 'system' }

/** Lets the platform or an agent act on a person's behalf, without a request of theirs. Nothing when the workspace is gone. */
export function onBehalfOf(
  store: Store,
  workspaceId: string,
  userId: string,
  actor: ActorRef = platform,
): Call | undefined {
  const workspace = workspaces.find(store, workspaceId)
  return (
    workspace && { store, workspace, role: membershipOf(store, workspaceId, userId)?.role ?? 'member', actor, userId }
  )
}
