/** Categories of run failures, in the order of charts and legends. */
export const FAILURE_CLASSES = ['auth', 'rate_limit', 'timeout', 'provider', 'runtime', 'agent', 'other'] as const
export type FailureClass = (typeof FAILURE_CLASSES)[number]

const reasonsByClass: Record<FailureClass, readonly string[]> = {
  auth: [
    'runtime_access_revoked',
    'runtime_access_denied',
    'invalid_task_identity',
    'agent_error.provider_auth_or_access',
  ],
  rate_limit: ['agent_error.provider_quota_limit', 'agent_error.provider_capacity_or_rate_limit'],
  timeout: [
    'queued_expired',
    'timeout',
    'runtime_cli_timeout',
    'agent_error.agent_timeout',
    'codex_semantic_inactivity',
    'idle_watchdog',
  ],
  provider: [
    'api_invalid_request',
    'agent_error.provider_server_error',
    'agent_error.provider_network',
    'agent_error.model_not_found_or_unavailable',
  ],
  runtime: [
    'runtime_offline',
    'runtime_reconnect_timeout',
    'runtime_recovery',
    'cleanup_unconfirmed',
    'cleanup_blocked',
    'skill_bundle_unavailable',
    'environment_prepare_failed',
    'agent_error.missing_config',
    'agent_error.runtime_version_unsupported',
    'agent_error.runtime_missing_executable',
    'local_directory_error',
    'local_directory_missing',
  ],
  agent: [
    'iteration_limit',
    'agent_blocked',
    'agent_error',
    'agent_error.process_failure',
    'agent_error.empty_or_unparseable_output',
    'agent_error.context_overflow',
    'agent_error.unknown',
    'agent_fallback_message',
    'codex_resume_oversized',
  ],
  other: ['cancelled', 'manual', 'user_cancelled'],
}

const classes = new Map(FAILURE_CLASSES.flatMap((name) => reasonsByClass[name].map((reason) => [reason, name])))

/** Returns the category of a failure reason. Reasons that this version doesn't know are "agent" or "other". */
export const failureClassOf = (reason: string): FailureClass =>
  classes.get(reason) ?? (reason.startsWith('agent_error.') ? 'agent' : 'other')
