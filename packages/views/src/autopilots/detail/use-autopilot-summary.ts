import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import type { Autopilot, AutopilotTrigger } from '@quorvel/core/api/endpoints/autopilots.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useDescribeSchedule } from '@quorvel/core/schedules/describe-schedule.ts'
import { parseCron } from '@quorvel/core/schedules/schedule-config.ts'
import type { LucideIcon } from 'lucide-react'
import { AutopilotIcon, TRIGGER_ICONS, useAutopilotWords } from '../autopilot-display.tsx'

/** Returns a one-line description of what an autopilot does. */
export function useAutopilotSummary(
  autopilot: Autopilot | undefined,
  triggers: readonly AutopilotTrigger[],
): { icon: LucideIcon; text: string } {
  const { t } = useT('autopilots')
  const { getActorName } = useActorName()
  const describe = useDescribeSchedule()
  const words = useAutopilotWords()
  if (!autopilot) return { icon: AutopilotIcon, text: '' }

  const agent = getActorName(autopilot.assignee_type, autopilot.assignee_id)
  const action =
    autopilot.execution_mode === 'run_only'
      ? t(($) => $.detail.summary.run_only, { agent })
      : t(($) => $.detail.summary.create_issue, { agent })
  const primary = triggers.find(({ enabled }) => enabled) ?? triggers[0]
  if (!primary) return { icon: AutopilotIcon, text: action }
  const { kind, cron_expression, timezone } = primary
  const time = (cron_expression && describe(parseCron(cron_expression, timezone || 'UTC'))) || words.triggerKind(kind)
  return {
    icon: TRIGGER_ICONS[kind] ?? AutopilotIcon,
    text: t(($) => $.detail.summary.with_trigger, { trigger: time, action }),
  }
}
