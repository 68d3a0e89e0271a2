import { hasStatus } from '../api/api-error.ts'
import { isRecord } from '../lib/is-record.ts'
import type { AgentRuntime } from '../types/runtime.ts'
import { affectedAgentsIn, type AffectedAgent } from './active-agents-conflict.ts'

/** Whose agents can use a runtime: its owner's, also those of selected members, or everybody's. */
export type RuntimeAccessScope = 'private' | 'members' | 'public'

/** The access scopes in display order. */
export const RUNTIME_ACCESS_SCOPES: readonly RuntimeAccessScope[] = ['private', 'public', 'members']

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

/** The effects of restricting access to a runtime. The owner must confirm them. */
export interface RuntimeAccessRevocationPlan {
  /** Agents of other members that would lose the runtime. */
  agents: AffectedAgent[]
  activeTaskIds: string[]
}

const planCodes = new Set<unknown>(['runtime_access_in_use', 'runtime_access_plan_changed'])

/** Parses the plan from the server's error response. Null for other errors. */
export function parseRuntimeAccessRevocationPlan(error: unknown): RuntimeAccessRevocationPlan | null {
  if (!hasStatus(error, 409) || !isRecord(error.body)) return null
  const { code, nonowner_agents, active_task_ids } = error.body
  if (!planCodes.has(code)) return null
  return {
    agents: affectedAgentsIn(nonowner_agents),
    activeTaskIds: Array.isArray(active_task_ids)
      ? active_task_ids.filter((id: unknown): id is string => typeof id === 'string')
      : [],
  }
}

export const MAX_CONCURRENT_TASKS = 50

/** Parses the input for the concurrency limit. Null means no limit, undefined an invalid input. */
export function parseRuntimeConcurrencyDraft(draft: string): number | null | undefined {
  const text = draft.trim()
  if (text === '') return null
  const cap = /^\d+$/.test(text) ? Number(text) : 0
  return cap >= 1 && cap <= MAX_CONCURRENT_TASKS ? cap : undefined
}
