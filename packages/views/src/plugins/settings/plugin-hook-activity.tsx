/*
 * Queries a plugin's invocations, has them summarised, and renders a status box only if at least
 * one of them failed. The box stays muted for scattered failures and takes the destructive colours
 * once enough of them are consecutive. The text of the last error, if there is one, follows on a
 * single truncated line.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { pluginInvocationsOptions } from '@quorvel/core/plugins/plugin-queries.ts'
import { useQuery } from '@tanstack/react-query'
import { TriangleAlert } from 'lucide-react'
import { BREAKER_THRESHOLD, summarizeInvocations } from './hook-invocations.ts'

/** Warns when calls of a plugin's hooks have failed lately. */
export function PluginHookActivity({ wsId, installationId }: { wsId: string; installationId: string }) {
  const { t } = useT('settings')
  const { data: invocations = [] } = useQuery(pluginInvocationsOptions(wsId, installationId))
  const { failures, consecutiveFailures, lastError } = summarizeInvocations(invocations)
  if (failures.length === 0) return null
  // The streak decides the tone, not the total: a streak equal to the threshold already counts as
  // open, and the text then no longer gives the number of failures.
  const isOpen = consecutiveFailures >= BREAKER_THRESHOLD
  return (
    <div
      role="status"
      className={cn(
        'flex gap-2.5 rounded-card px-3.5 py-2.5 text-label font-normal',
        isOpen ? 'bg-destructive-wash text-destructive' : 'bg-muted text-muted-foreground',
      )}
    >
      <TriangleAlert size={16} aria-hidden className="mt-px flex-none" />
      <div className="min-w-0 flex-1">
        <p>
          {isOpen
            ? t(($) => $.plugins.hook_circuit_open)
            : t(($) => $.plugins.hook_recent_failures, { count: failures.length })}
        </p>
        {lastError && <p className="truncate text-caption">{lastError}</p>}
      </div>
    </div>
  )
}
