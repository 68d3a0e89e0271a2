import type { ActorRef } from '@quorvel/core/types/actor.ts'
import type { Call } from './call.ts'
import { membershipOf, workspaces } from './people.ts'
import type { Store } from './store.ts'

const platform: ActorRef = { type: 'system', id: 'system' }

/**
 * Creates the context that request handlers expect, for work without a request: a schedule that fires, or an agent's run.
 * It has the user's permissions, but activity is recorded under `actor`. Returns undefined if the workspace was deleted.
 */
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
