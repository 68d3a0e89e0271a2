import type { PluginInvocation } from '@quorvel/core/api/endpoints/plugins.ts'

/** From so many failures in a row on, the server stops calling a plugin for a while. */
export const BREAKER_THRESHOLD = 5

interface InvocationSummary {
  failures: PluginInvocation[]
  consecutiveFailures: number
  lastError?: string
}

/** A refused call never reached the plugin, so it neither counts as a failure nor ends a row of them. */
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
