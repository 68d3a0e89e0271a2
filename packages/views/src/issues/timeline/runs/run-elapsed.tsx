import { useLocale } from '@quorvel/core/lib/use-t.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { useActivityNow } from '../../../runs/activity/elapsed-time.ts'

const units = [
  { unit: 'hour', seconds: 3600 },
  { unit: 'minute', seconds: 60 },
  { unit: 'second', seconds: 1 },
]

/** "4 min": nobody counts the seconds of a run that takes hours. */
function elapsedText(since: string, now: number, locale: string): string {
  const passed = Math.max(0, Math.floor((now - Date.parse(since)) / 1000))
  const { unit, seconds } = units.find((one) => passed >= one.seconds) ?? units[2]!
  const format = new Intl.NumberFormat(locale, { style: 'unit', unit, unitDisplay: 'short' })
  return format.format(Math.floor(passed / seconds))
}

/** For how long a run has been at work, or has waited. */
export function RunElapsed({ task: { started_at, created_at } }: { task: AgentTask }) {
  const locale = useLocale()
  const now = useActivityNow()
  return (
    <span className="flex-none text-caption text-faint-foreground tabular-nums">
      {elapsedText(started_at ?? created_at, now, locale)}
    </span>
  )
}
