import { errorCode } from './error-code.ts'

const dispatchReasonCodes = new Set([
  'invocation_not_allowed',
  'runtime_offline',
  'agent_runtime_required',
  'runtime_access_denied',
  'target_unavailable',
  'attribution_blocked',
  'already_active',
])

/** The reason code of a request that failed because an agent may not be started. */
export function dispatchReasonCode(error: unknown): string | undefined {
  const code = errorCode(error)
  return code !== undefined && dispatchReasonCodes.has(code) ? code : undefined
}
