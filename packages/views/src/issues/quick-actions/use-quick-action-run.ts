import type { QuickAction } from '@quorvel/core/api/endpoints/catalog.ts'
import { errorCode } from '@quorvel/core/api/error-code.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useRunQuickAction } from '@quorvel/core/quick-actions/quick-action-data.ts'
import { toast } from 'sonner'
import { useFailureToast } from '../../platform/use-failure-toast.ts'
import { outcomeMessage } from './outcome-message.ts'
import { targetNameOf } from './quick-action-target.tsx'

/** Resolves to whether the action's comment was posted. Never rejects. */
export type RunQuickAction = (action: QuickAction) => Promise<boolean>

/**
 * Runs quick actions from a surface that stays mounted. If the server refuses an action, calls `onBlocked`, which can
 * open a dialog. All other results are shown in a toast.
 */
export function useQuickActionRun(
  issueId: string,
  onBlocked: (action: QuickAction) => void,
): { run: RunQuickAction; running: boolean } {
  const { t } = useT('issues')
  const showFailure = useFailureToast()
  const { mutateAsync, isPending } = useRunQuickAction(issueId)
  const run: RunQuickAction = async (action) => {
    try {
      // Callbacks passed to `mutate` would be dropped when a menu unmounts; its promise still settles.
      const comment = await mutateAsync({ quickActionId: action.id })
      const { kind, text } = outcomeMessage(comment.trigger_outcomes?.[0], targetNameOf(action, t), t)
      toast[kind](text)
      return true
    } catch (error) {
      if (errorCode(error) === 'invocation_not_allowed') onBlocked(action)
      else showFailure(error)
      return false
    }
  }
  return { run, running: isPending }
}

/**
 * Runs quick actions from a surface that closes when an action is picked, such as a menu. Shows every result in a
 * toast, including refusals.
 */
export function useQuickActionRunner(issueId: string): RunQuickAction {
  const { t } = useT('issues')
  return useQuickActionRun(issueId, ({ name }) => toast.error(t(($) => $.detail.quick_action_blocked_body, { name })))
    .run
}
