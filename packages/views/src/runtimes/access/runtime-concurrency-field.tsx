/*
 * Shows the limit on concurrent runs as plain text, or as a field for users who may edit it.
 * Saving sends a patch with this one property; a failure is shown as a toast and then passed on to
 * the field.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { MAX_CONCURRENT_TASKS } from '@quorvel/core/runtimes/runtime-access.ts'
import { useUpdateRuntime } from '@quorvel/core/runtimes/runtime-mutations.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import { useFailureToast } from '../../platform/use-failure-toast.ts'
import { ConcurrencyField } from '../components/concurrency-field.tsx'

interface RuntimeConcurrencyFieldProps {
  runtime: AgentRuntime
  canEdit: boolean
}

/** Sets how many runs a runtime may execute at the same time, across all its agents. */
export function RuntimeConcurrencyField({ runtime, canEdit }: RuntimeConcurrencyFieldProps) {
  const { t } = useT('runtimes')
  const showFailure = useFailureToast()
  const { mutateAsync: update } = useUpdateRuntime(useWorkspaceId())
  // null stands for "no limit", and undefined is turned into it so that the field has one value to
  // deal with.
  const saved = runtime.max_concurrent_tasks ?? null
  const noLimitLabel = t(($) => $.detail.concurrency_none)
  // This return has to stay below the hooks, because React requires the same hooks on every render
  // even if canEdit changes.
  if (!canEdit)
    return <div className="flex min-h-8 items-center text-caption tabular-nums">{saved ?? noLimitLabel}</div>
  return (
    <div className="py-1">
      <ConcurrencyField
        // Another runtime must not take over what was typed for this one.
        key={runtime.id}
        label={t(($) => $.detail.concurrency_title)}
        hint={t(($) => $.detail.concurrency_hint, { min: 1, max: MAX_CONCURRENT_TASKS })}
        value={saved}
        noLimitLabel={noLimitLabel}
        onSave={async (max_concurrent_tasks) => {
          try {
            await update({ runtimeId: runtime.id, patch: { max_concurrent_tasks } })
          } catch (error) {
            showFailure(
              error,
              t(($) => $.detail.toast_concurrency_failed),
            )
            // Without this the promise would resolve, and the field could not tell a failed save
            // from a successful one.
            throw error
          }
        }}
      />
    </div>
  )
}
