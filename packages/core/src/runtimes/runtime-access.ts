import { ApiError } from '../api/api-error.ts'
import { isRecord } from '../lib/is-record.ts'
import type { AgentRuntime } from '../types/runtime.ts'
import { affectedAgentsIn, type AffectedAgent } from './active-agents-conflict.ts'

/** Whose agents may run on a runtime: its owner's, those of some members too, or everybody's. */
export type RuntimeAccessScope = 'private' | 'members' | 'public'

/** In the order in which they are offered. */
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

/** What a restriction takes from others. The owner reviews it before it happens. */
export interface RuntimeAccessRevocationPlan {
  /** Agents of other members that lose the runtime. */
  agents: AffectedAgent[]
  activeTaskIds: string[]
}

const planCodes = new Set<unknown>(['runtime_access_in_use', 'runtime_access_plan_changed'])

/** Reads the plan from the refusal of a restriction. Null for other failures. */
export function parseRuntimeAccessRevocationPlan(error: unknown): RuntimeAccessRevocationPlan | null {
  if (!(error instanceof ApiError) || error.status !== 409 || !isRecord(error.body)) return null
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

/** Reads the text of the cap field. Null: no cap. Undefined: unacceptable. */
export function parseRuntimeConcurrencyDraft(draft: string): number | null | undefined {
  const text = draft.trim()
  if (text === '') return null
  const cap = /^\d+$/.test(text) ? Number(text) : 0
  return cap >= 1 && cap <= MAX_CONCURRENT_TASKS ? cap : undefined
}
