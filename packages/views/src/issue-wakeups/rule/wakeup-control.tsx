import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import type { WakeupRearm } from '@quorvel/core/issue-wakeups/wakeup-mutations.ts'
import { isActiveWakeupRun } from '@quorvel/core/issue-wakeups/wakeup-runs.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import type { IssueWakeup } from '@quorvel/core/types/wakeup.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Switch } from '@quorvel/ui/components/switch.tsx'
import { toast } from 'sonner'
import { useWakeupDialogs } from './wakeup-dialogs.tsx'

export type WakeupAction = 'switch' | 'withdraw' | 'reschedule' | 'resubscribe'

type Situation = Pick<
  IssueWakeup,
  'enabled' | 'mode' | 'kind' | 'disabled_at' | 'last_task_id' | 'last_task_status' | 'next_fire_at'
>

/** The action to offer for a rule, and whether the rule can be enabled now. */
function wakeupActionOf(
  rule: Situation,
  task: Pick<AgentTask, 'status' | 'started_at'> | undefined,
  closed: boolean,
  now = Date.now(),
): { action: WakeupAction; canEnable: boolean } {
  const status = task?.status ?? rule.last_task_status
  const isUnstarted = (status === 'queued' || status === 'deferred') && !task?.started_at
  const canDisable = !rule.disabled_at && (rule.enabled || isUnstarted)
  const isOver = rule.mode === 'once' && (!rule.disabled_at || Boolean(rule.last_task_id))
  const isPast = rule.kind === 'at' && !(Date.parse(rule.next_fire_at ?? '') > now)
  const needsRearming = !rule.enabled && (isOver || isPast)
  const canEnable = !closed && (!isActiveWakeupRun(status) || rule.mode === 'continuous')
  if (rule.enabled || (!needsRearming && !canDisable)) return { action: 'switch', canEnable }
  if (canDisable) return { action: 'withdraw', canEnable }
  return { action: rule.kind === 'at' ? 'reschedule' : 'resubscribe', canEnable }
}

interface WakeupControlProps {
  wakeup: IssueWakeup
  /** The rule's active run, else its last run. */
  task: AgentTask | undefined
  /** Disables the control, because a request is running or the user may not change the rule. */
  pending: boolean
  /** Whether the issue is done or cancelled. */
  closed: boolean
  /** Must report a failure itself. */
  onDisable: () => void
  /** Must reject when the request fails. */
  onEnable: (input?: WakeupRearm) => Promise<unknown>
  size?: 'default' | 'sm' | 'xs'
}

/** Switch or button that enables, disables or restarts a rule. */
export function WakeupControl({
  wakeup,
  task,
  pending,
  closed,
  onDisable,
  onEnable,
  size = 'default',
}: WakeupControlProps) {
  const { t } = useT('issues')
  const { text, reschedule } = useWakeupDialogs()
  const { takesWork } = useActorName()
  const isOver = closed || takesWork('agent', wakeup.agent_id) === false
  const { action, canEnable } = wakeupActionOf(wakeup, task, isOver)

  const enable = async (input?: WakeupRearm) => {
    try {
      await onEnable(input)
    } catch (failure) {
      toast.error(
        text.error(
          failure,
          t(($) => $.wakeups.enable_error),
        ),
      )
    }
  }
  if (action === 'switch')
    return (
      <Switch
        size={size === 'default' ? 'default' : 'sm'}
        checked={wakeup.enabled}
        disabled={pending || (!wakeup.enabled && !canEnable)}
        aria-label={t(($) => $.wakeups.toggle, { agent: wakeup.agent_name })}
        onCheckedChange={(isOn) => (isOn ? void enable() : onDisable())}
      />
    )
  const press = {
    withdraw: onDisable,
    reschedule: () => reschedule((at) => onEnable({ at, rearm: true })),
    resubscribe: () => void enable({ rearm: true }),
  }[action]
  return (
    <Button
      variant="outline"
      size={size === 'xs' ? 'xs' : 'sm'}
      disabled={pending || (action !== 'withdraw' && !canEnable)}
      onClick={press}
    >
      {t(($) => $.wakeups[action])}
    </Button>
  )
}
