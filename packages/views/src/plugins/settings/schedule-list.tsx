/*
 * Lists hooks with their schedule in words, the raw cron expression, the time zone and, on
 * request, the next run. The raw expression stays next to the words because less common schedules
 * get only a general description.
 */
import type { PluginHook } from '@quorvel/core/api/endpoints/plugins.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { formatInTimeZone } from '@quorvel/core/schedules/format-in-time-zone.ts'
import { scheduleFrequency } from './plugin-texts.ts'

interface ScheduleListProps {
  hooks: readonly PluginHook[]
  /**
   * Off unless asked for, and even then a hook without a known next run shows none.
   */
  showNextRun?: boolean
}

/** Lists the scheduled hooks of a plugin. */
export function ScheduleList({ hooks, showNextRun = false }: ScheduleListProps) {
  const { t } = useT('settings')
  const locale = useLocale()
  // A hook without a schedule still gets its row, with just the name. The next run is given in the
  // schedule's own time zone, not the reader's.
  return (
    <ul className="flex flex-col gap-1.5">
      {hooks.map(({ key, name, schedule }) => (
        <li key={key} className="flex flex-wrap items-baseline gap-x-2.5 text-label font-normal">
          <span className="font-medium">{name}</span>
          {schedule && (
            <>
              <span>{schedule.cron && scheduleFrequency(schedule.cron, t)}</span>
              <code className="font-mono text-caption text-muted-foreground">{schedule.cron}</code>
              <span className="text-caption text-muted-foreground">{schedule.timezone}</span>
              {showNextRun && schedule.next_run_at && (
                <span className="text-caption text-muted-foreground">
                  {t(($) => $.plugins.schedule.next_run, {
                    time: formatInTimeZone(schedule.next_run_at, schedule.timezone, locale),
                  })}
                </span>
              )}
            </>
          )}
        </li>
      ))}
    </ul>
  )
}
