import { dispatchReasonCode } from '@quorvel/core/api/dispatch-reason-code.ts'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useTriggerAutopilot } from '@quorvel/core/autopilots/autopilot-mutations.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { toast } from 'sonner'

const blockedKeys = new Map([
  ['invocation_not_allowed', 'run_blocked_invocation_not_allowed'],
  ['runtime_offline', 'run_blocked_runtime_offline'],
  ['agent_runtime_required', 'run_blocked_agent_runtime_required'],
  ['runtime_access_denied', 'run_blocked_runtime_access_denied'],
  ['target_unavailable', 'run_blocked_target_unavailable'],
  ['attribution_blocked', 'run_blocked_attribution'],
  ['already_active', 'run_blocked_already_active'],
])

/** Returns the key, below `detail`, of the text that explains why no run has started. */
export const runNowBlockedKey = (reasonCode: string | null | undefined): string =>
  blockedKeys.get(reasonCode ?? '') ?? 'run_blocked_generic'

/** Returns the type of the toast after a manual start. A skipped run is a warning, because nothing has failed. */
export function runNowToastKind(status: string | undefined): 'success' | 'warning' | 'error' {
  switch (status) {
    case 'issue_created':
    case 'running':
    case 'completed':
      return 'success'
    case 'skipped':
      return 'warning'
    default:
      return 'error'
  }
}

/** Starts a run manually and shows the result to the user. */
export function useRunAutopilotNow() {
  const { t } = useT('autopilots')
  const failureText = useFailureText()
  const { mutateAsync: trigger, isPending } = useTriggerAutopilot()
  const blockedText = (reasonCode: string | null | undefined) => t(($) => $.detail[runNowBlockedKey(reasonCode)])

  async function runNow(autopilotId: string): Promise<void> {
    try {
      const { status, reason_code } = await trigger(autopilotId)
      const kind = runNowToastKind(status)
      toast[kind](kind === 'success' ? t(($) => $.detail.toast_triggered) : blockedText(reason_code))
    } catch (error) {
      const reasonCode = dispatchReasonCode(error)
      toast.error(
        reasonCode
          ? blockedText(reasonCode)
          : failureText(
              error,
              t(($) => $.detail.toast_trigger_failed),
            ),
      )
    }
  }
  return { runNow, isPending }
}
