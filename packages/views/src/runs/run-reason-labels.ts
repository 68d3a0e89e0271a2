import { type Lookup, useT } from '@quorvel/core/lib/use-t.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'

const failureReasons = [
  'queued_expired',
  'runtime_offline',
  'runtime_access_revoked',
  'runtime_reconnect_timeout',
  'runtime_recovery',
  'timeout',
  'cleanup_unconfirmed',
  'cleanup_blocked',
  'iteration_limit',
  'agent_blocked',
  'api_invalid_request',
  'skill_bundle_unavailable',
  'runtime_cli_timeout',
  'environment_prepare_failed',
  'invalid_task_identity',
  'runtime_access_denied',
  'agent_error.provider_auth_or_access',
  'agent_error.provider_quota_limit',
  'agent_error.provider_capacity_or_rate_limit',
  'agent_error.provider_server_error',
  'agent_error.provider_network',
  'agent_error.process_failure',
  'agent_error.empty_or_unparseable_output',
  'agent_error.agent_timeout',
  'agent_error.context_overflow',
  'agent_error.missing_config',
  'agent_error.model_not_found_or_unavailable',
  'agent_error.runtime_version_unsupported',
  'agent_error.runtime_missing_executable',
  'agent_error.unknown',
  'agent_fallback_message',
  'codex_semantic_inactivity',
  'codex_resume_oversized',
  'idle_watchdog',
  'local_directory_error',
  'local_directory_missing',
  'cancelled',
  'agent_error',
  'manual',
  'user_cancelled',
] as const

/** Text keys of all known failure reasons. The dots are replaced, because a text key can't contain one. */
export const FAILURE_REASON_I18N_KEYS: ReadonlyMap<string, string> = new Map(
  failureReasons.map((reason) => [reason, reason.replace('.', '_')]),
)

/** Why a run failed. `t` is for the namespace "agents". An unknown `agent_error.*` gets the text for agent errors in general. */
export function failureReasonLabel(reason: string | null | undefined, t: Lookup): string | undefined {
  const known = reason?.startsWith('agent_error.') && !FAILURE_REASON_I18N_KEYS.has(reason) ? 'agent_error' : reason
  const key = FAILURE_REASON_I18N_KEYS.get(known ?? '')
  return key && t(($) => $.task_failure.reason[key])
}

/** Reasons that say no more than the status "cancelled", so they aren't shown. */
const plainCancellations: readonly string[] = ['cancelled', 'manual', 'user_cancelled']

type CancelledTask = Pick<AgentTask, 'status' | 'failure_reason' | 'cancelled_by_comment_change'>

/** Why a run was cancelled, if the reason adds something to the status. */
export function cancelReasonLabel(task: CancelledTask, t: Lookup): string | undefined {
  const { status, failure_reason, cancelled_by_comment_change } = task
  if (status !== 'cancelled') return undefined
  if (cancelled_by_comment_change) return t(($) => $.task_failure.cancelled_by_comment_change)
  return plainCancellations.includes(failure_reason ?? '') ? undefined : failureReasonLabel(failure_reason, t)
}

/** Names who cancelled a run. Undefined if unknown. */
export function cancellationActorLabel(
  { status, cancelled_by }: Pick<AgentTask, 'status' | 'cancelled_by'>,
  t: Lookup,
): string | undefined {
  const { type, name: givenName } = cancelled_by ?? {}
  if (status !== 'cancelled' || !type) return undefined
  if (type === 'system') return t(($) => $.task_failure.cancelled_by_system)
  const name = givenName?.trim()
  return (type === 'member' || type === 'agent') && name
    ? t(($) => $.task_failure.cancelled_by_actor, { name })
    : undefined
}

/** Returns a text that says who cancelled a run, and why it failed or was cancelled. */
export function useStatusReason(task: AgentTask): string | undefined {
  const { t } = useT('agents')
  const why = task.status === 'failed' ? failureReasonLabel(task.failure_reason, t) : cancelReasonLabel(task, t)
  return [cancellationActorLabel(task, t), why].filter(Boolean).join(' · ') || undefined
}
