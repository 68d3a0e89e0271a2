/*
 * Shows the active runs of an issue and, below them, its upcoming wakeups or a notice that they
 * are paused. Parts with nothing to show are left out.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWakeupText } from '../../issue-wakeups/use-wakeup-text.ts'
import type { IssueActivity } from '../issue-activity.ts'
import { AgentActivityHoverContent } from './agent-activity-hover-content.tsx'

/** Active runs and upcoming wakeups of an issue. */
export function IssueActivityCard({ activity: { running, queued, wakeups, isPaused } }: { activity: IssueActivity }) {
  const { t } = useT('issues')
  const { trigger, schedule } = useWakeupText()
  // The total comes from the first rule, because the list can be shorter than the number of active
  // rules: an active_count of 3 with one rule listed adds a line for 2 more. Without rules it is
  // 0, and only then can the paused notice appear.
  const count = wakeups[0]?.active_count ?? 0
  // Running runs are passed before queued ones, since the list keeps the order it gets.
  return (
    <div className="flex flex-col gap-3 divided [&>*+*]:pt-3">
      {running.length + queued.length > 0 && <AgentActivityHoverContent tasks={[...running, ...queued]} />}
      {isPaused && count === 0 && <p className="text-destructive">{t(($) => $.wakeups.wait.paused)}</p>}
      {count > 0 && (
        <div className="flex flex-col gap-2">
          <p className="text-caption text-muted-foreground">{t(($) => $.wakeups.upcoming, { count })}</p>
          {wakeups.map((rule) => (
            <div key={rule.id} className="flex flex-col">
              <span className="font-medium">{trigger(rule)}</span>
              <span className="text-caption text-muted-foreground">
                {[t(($) => $.wakeups.wake_agent, { agent: rule.agent_name }), schedule(rule)]
                  .filter(Boolean)
                  .join(' · ')}
              </span>
            </div>
          ))}
          {count > wakeups.length && (
            <p className="text-caption text-faint-foreground">
              {t(($) => $.wakeups.more, { count: count - wakeups.length })}
            </p>
          )}
        </div>
      )}
    </div>
  )
}
