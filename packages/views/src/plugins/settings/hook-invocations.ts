import type { PluginInvocation } from '@quorvel/core/api/endpoints/plugins.ts'

/** After this many failures in a row, the server pauses calls to a plugin. */
export const BREAKER_THRESHOLD = 5

interface InvocationSummary {
  failures: PluginInvocation[]
  consecutiveFailures: number
  lastError?: string
}

/** Skips refused calls: they never reached the plugin, so they are neither failures nor successes. */
export function summarizeInvocations(newestFirst: readonly PluginInvocation[]): InvocationSummary {
  const made = newestFirst.filter(({ status }) => status !== 'refused')
  const failures = made.filter(({ status }) => status !== 'ok')
  const lastSuccess = made.findIndex(({ status }) => status === 'ok')
  const lastError = failures.find(({ error }) => error)?.error
  return {
    failures,
    consecutiveFailures: lastSuccess < 0 ? made.length : lastSuccess,
    ...(lastError && { lastError }),
  }
}
