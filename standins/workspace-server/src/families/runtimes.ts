/*
 * Defines the stored runtime, who may see and change it, and the route that lists a workspace's
 * runtimes. The same sharing rule guards single reads and the list. Being an admin doesn't open a
 * private runtime to reading, although it does satisfy the rule for writing.
 */
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import { atLeast, type Call } from '../engine/call.ts'
import type { Stored } from '../engine/records.ts'
import { forMembers } from '../engine/routes.ts'
import { table } from '../engine/table.ts'

export type StoredRuntime = Omit<AgentRuntime, 'owner_id' | 'created_at' | 'updated_at'> &
  Stored & { workspace_id: string }

/** Whether the user may see and use the runtime. */
export const isRuntimeShared = ({ userId }: Pick<Call, 'userId'>, runtime: StoredRuntime) =>
  runtime.visibility !== 'private' || runtime.owner_id === userId || runtime.shared_with?.includes(userId) === true

export const runtimes = table<StoredRuntime>({
  kind: 'runtime',
  path: '/api/runtimes',
  fields: {},
  // Without a runtime, the question is only whether the user is a member.
  read: (call, runtime) => atLeast(call, 'member') && (!runtime || isRuntimeShared(call, runtime)),
  write: (call, runtime) => atLeast(call, 'admin') || runtime?.owner_id === call.userId,
  only: [],
})

export const runtimeRoutes = [
  forMembers('GET /api/runtimes', (call) =>
    runtimes
      .list(call.store, { workspaceId: call.workspace.id })
      .filter((runtime) => isRuntimeShared(call, runtime))
      .filter((runtime) => call.query.get('owner') !== 'me' || runtime.owner_id === call.userId),
  ),
]
