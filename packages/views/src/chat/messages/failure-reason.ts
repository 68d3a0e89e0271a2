/** Maps failure reasons to the keys of their translations. */
const FAILURE_TEXTS: Readonly<Record<string, string>> = {
  agent_error: 'agent_error',
  timeout: 'timeout',
  codex_semantic_inactivity: 'codex_semantic_inactivity',
  runtime_offline: 'runtime_offline',
  runtime_access_denied: 'runtime_access_denied',
  runtime_access_revoked: 'runtime_access_revoked',
  runtime_recovery: 'runtime_recovery',
  manual: 'manual',
  cancelled: 'manual',
  skill_bundle_unavailable: 'skill_bundle_unavailable',
  runtime_cli_timeout: 'runtime_cli_timeout',
  environment_prepare_failed: 'environment_prepare_failed',
  local_directory_missing: 'local_directory_missing',
  'agent_error.provider_network': 'provider_network',
  'agent_error.provider_auth_or_access': 'provider_auth_or_access',
  'agent_error.provider_quota_limit': 'provider_quota_limit',
  'agent_error.provider_capacity_or_rate_limit': 'provider_capacity_or_rate_limit',
  'agent_error.context_overflow': 'context_overflow',
  'agent_error.runtime_missing_executable': 'runtime_missing_executable',
  'agent_error.runtime_version_unsupported': 'runtime_version_unsupported',
}

/**
 * Returns the key of a reason in `table`. If it has none, returns the key of its group, which is the part before the
 * dot.
 */
const resolveFailureReasonKey = (reason: string, table: Readonly<Record<string, string>>): string | undefined =>
  [reason, reason.split('.')[0] ?? ''].find((key) => Object.hasOwn(table, key))

export const failureTextKey = (reason: string): string =>
  FAILURE_TEXTS[resolveFailureReasonKey(reason, FAILURE_TEXTS) ?? ''] ?? 'fallback'
