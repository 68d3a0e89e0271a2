import type { AgentRuntime } from '../types/runtime.ts'

/** Whose agents may run on a runtime: its owner's, those of some members too, or everybody's. */
export type RuntimeAccessScope = 'private' | 'members' | 'public'

type Access = Pick<AgentRuntime, 'visibility' | 'shared_with' | 'owner_id'>

export function runtimeAccessScope({ visibility, shared_with }: Access): RuntimeAccessScope {
  if (visibility === 'public') return 'public'
  return shared_with?.length ? 'members' : 'private'
}

export function isRuntimeUsableForUser(runtime: Access, userId: string | null | undefined): boolean {
  if (!userId) return false
  return (
    runtime.owner_id === userId ||
    runtimeAccessScope(runtime) === 'public' ||
    runtime.shared_with?.includes(userId) === true
  )
}
