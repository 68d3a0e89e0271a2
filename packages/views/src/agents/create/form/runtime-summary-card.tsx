/*
 * Displays one runtime with its logo, label, health and location, or a placeholder text when there
 * is none. It holds no state: the caller supplies the runtime and decides what the change button
 * does.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { formatDeviceInfo } from '@quorvel/core/runtimes/device-info.ts'
import { runtimeDisplayLabel, splitRuntimeName } from '@quorvel/core/runtimes/runtime-labels.ts'
import type { AgentRuntime } from '@quorvel/core/types/runtime.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { ProviderLogo } from '../../../runtimes/components/provider-logo.tsx'
import { HealthDot } from '../../../runtimes/components/runtime-health.tsx'

interface RuntimeSummaryCardProps {
  /**
   * Undefined both while the list loads and when the runtime isn't found. The loading flag only
   * picks the text for these two cases and is ignored once a runtime is given.
   */
  runtime: AgentRuntime | undefined
  loading: boolean
  /**
   * The button is available in every state, so a missing runtime can still be replaced.
   */
  onChange: () => void
}

/** Shows the runtime that was selected in the previous step, with a button to change it. */
export function RuntimeSummaryCard({ runtime, loading, onChange }: RuntimeSummaryCardProps) {
  const { t } = useT('agents')
  // Cloud runtimes show a fixed group name. Others show the machine part of their name, or the
  // device info if that part is null or undefined. An empty result hides the second line.
  const place =
    runtime?.runtime_mode === 'cloud'
      ? t(($) => $.creation_studio.runtime_step.groups.cloud)
      : runtime && (splitRuntimeName(runtime.name).machine ?? formatDeviceInfo(runtime.device_info))
  return (
    <div className="flex min-w-0 flex-col gap-1.5">
      <span className="flex min-h-(--button-height-sm) items-center text-label">
        {t(($) => $.creation_studio.runtime_label)}
      </span>
      <div className="flex min-h-(--button-height) items-center gap-2.5 rounded-md border border-border py-1.5 pr-1.5 pl-2.5">
        {runtime ? (
          <>
            <ProviderLogo provider={runtime.provider} className="size-5 flex-none" />
            <span className="min-w-0 flex-1">
              <span className="flex items-center gap-1.5">
                <span className="truncate">{runtimeDisplayLabel(runtime)}</span>
                <HealthDot health={runtime.status === 'online' ? 'online' : 'offline'} />
              </span>
              {place && <span className="block truncate text-caption text-muted-foreground">{place}</span>}
            </span>
          </>
        ) : (
          <span className="min-w-0 flex-1 truncate text-muted-foreground">
            {loading ? t(($) => $.creation_studio.runtime_loading) : t(($) => $.creation_studio.runtime_missing)}
          </span>
        )}
        <Button variant="ghost" size="sm" onClick={onChange}>
          {t(($) => $.creation_studio.change_runtime)}
        </Button>
      </div>
    </div>
  )
}
