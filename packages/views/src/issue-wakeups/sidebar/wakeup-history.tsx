import { useViewingTimezone } from '@quorvel/core/auth/use-viewing-timezone.ts'
import { issueWakeupRunsOptions } from '@quorvel/core/issue-wakeups/wakeup-lists.ts'
import { formatWakeupTime } from '@quorvel/core/issue-wakeups/wakeup-time.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import type { IssueWakeup, WakeupRun } from '@quorvel/core/types/wakeup.ts'
import { useQuery } from '@tanstack/react-query'
import { useWakeupDialogs } from '../rule/wakeup-dialogs.tsx'

/** The latest runs that a rule has started. */
export function WakeupHistory({ workspaceId, wakeup }: { workspaceId: string; wakeup: IssueWakeup }) {
  const { t } = useT('issues')
  const locale = useLocale()
  const timeZone = useViewingTimezone()
  const { text } = useWakeupDialogs()
  const { data: runs, isLoadingError } = useQuery(issueWakeupRunsOptions(workspaceId, wakeup.issue_id, wakeup.id))

  const outcome = ({ checkin_note: note, commented, status }: WakeupRun) => {
    if (note)
      return (
        <>
          {t(($) => $.wakeups.detail.run_checkin)} · <span className="text-muted-foreground">{note}</span>
        </>
      )
    const state = text.runState(status)
    return commented ? t(($) => $.wakeups.detail.run_commented, { state }) : state
  }
  return (
    <section className="flex flex-col gap-1 text-caption">
      <h3 className="font-medium text-muted-foreground">{t(($) => $.wakeups.detail.history_title)}</h3>
      {isLoadingError ? (
        <p className="text-destructive">{t(($) => $.wakeups.detail.history_error)}</p>
      ) : runs?.length === 0 ? (
        <p className="text-muted-foreground">{t(($) => $.wakeups.detail.history_empty)}</p>
      ) : (
        <ul className="grid grid-cols-[auto_minmax(0,1fr)] gap-x-3 gap-y-1">
          {runs?.map((run) => (
            <li key={run.id} className="contents">
              <span className="text-muted-foreground tabular-nums">
                {formatWakeupTime(run.created_at, locale, timeZone)}
              </span>
              <span className="wrap-anywhere">{outcome(run)}</span>
            </li>
          ))}
        </ul>
      )}
    </section>
  )
}
