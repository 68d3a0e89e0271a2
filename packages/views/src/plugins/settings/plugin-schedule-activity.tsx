/*
 * Shows one line for each scheduled hook with the status, the planned and actual time, and the
 * attempt of its latest scheduled run. The runs come from a single query for the whole
 * installation, and each hook picks its own from that shared list.
 */
import type { PluginHook } from '@quorvel/core/api/endpoints/plugins.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { pluginInvocationsOptions } from '@quorvel/core/plugins/plugin-queries.ts'
import { formatInTimeZone } from '@quorvel/core/schedules/format-in-time-zone.ts'
import { useQuery } from '@tanstack/react-query'
import { PluginCardPart } from './plugin-card-part.tsx'

interface PluginScheduleActivityProps {
  wsId: string
  installationId: string
  /** The hooks that have a schedule. */
  hooks: readonly PluginHook[]
}

/** The last run of each hook. */
export function PluginScheduleActivity({ wsId, installationId, hooks }: PluginScheduleActivityProps) {
  const { t } = useT('settings')
  const locale = useLocale()
  // Also empty while the query is loading or has failed, and the hooks then show the text for
  // having no run.
  const { data: newestFirst = [] } = useQuery(pluginInvocationsOptions(wsId, installationId))
  return (
    <PluginCardPart title={t(($) => $.plugins.schedule.activity_title)}>
      {hooks.map(({ key, name, schedule }) => {
        // In the time zone of the schedule, like its next run above.
        const timeOf = (time: string | null) => formatInTimeZone(time ?? '', schedule?.timezone ?? null, locale)
        // Takes the first match, which is the latest run only because the list starts with the
        // newest. Runs of the same hook with another trigger are skipped: with an event run, then
        // scheduled attempts 2 and 1, attempt 2 is shown.
        const last = newestFirst.find(({ trigger, hook_key }) => trigger === 'schedule' && hook_key === key)
        return (
          <p key={key} className="text-label font-normal">
            {name}
            <span className="text-muted-foreground">
              {' · '}
              {last
                ? t(($) => $.plugins.schedule.activity_last, {
                    status: last.status,
                    planned: timeOf(last.planned_at),
                    actual: timeOf(last.created_at),
                    attempt: last.attempt,
                  })
                : t(($) => $.plugins.schedule.activity_empty)}
            </span>
          </p>
        )
      })}
    </PluginCardPart>
  )
}
