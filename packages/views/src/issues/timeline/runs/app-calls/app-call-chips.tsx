import type { AppCall } from '@quorvel/core/api/endpoints/connected-apps.ts'
import { useIssueAppCalls } from '@quorvel/core/issues/timeline/use-issue-app-calls.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { ComposioToolkitLogo } from '../../../../apps/composio-toolkit-logo.tsx'
import { OutcomeIcon } from './outcome-icon.tsx'
import { outcomeLabel } from './outcome-label.ts'
import { toolLabel } from './tool-label.ts'

const MAX_CHIPS = 4

interface AppCallChipsProps {
  issueId: string
  taskId: string
  className?: string
}

/** The calls that a run made through connected apps: a chip for each tool, the most recently used last. */
export function AppCallChips({ issueId, taskId, className }: AppCallChipsProps) {
  const { t } = useT('issues')
  const { calls, appName } = useIssueAppCalls(issueId)
  const own = calls.filter(({ task_id }) => task_id === taskId)
  const groups = [...Map.groupBy(own, ({ toolkit_slug, tool_slug }) => `${toolkit_slug}:${tool_slug}`)].toReversed()
  if (groups.length === 0) return null
  const more = groups.length - MAX_CHIPS
  return (
    <div
      role="group"
      aria-label={t(($) => $.app_calls.chips_label)}
      className={cn('flex flex-wrap items-center gap-1.5', className)}
    >
      {groups.slice(0, MAX_CHIPS).map(([key, group]) => (
        <AppCallChip key={key} calls={group} app={appName(group[0]!.toolkit_slug)} />
      ))}
      {more > 0 && (
        <span className="text-caption text-muted-foreground">{t(($) => $.app_calls.more, { count: more })}</span>
      )}
    </div>
  )
}

function AppCallChip({ calls, app }: { calls: readonly AppCall[]; app: string }) {
  const { t } = useT('issues')
  const { toolkit_slug, tool_slug, outcome, account_scope, error } = calls[0]!
  const scope = account_scope === 'personal' ? t(($) => $.app_calls.scope.personal) : t(($) => $.app_calls.scope.team)
  return (
    <TooltipHint
      label={
        <span className="flex max-w-72 flex-col">
          <span>
            {app} · {tool_slug}
          </span>
          <span>
            {outcomeLabel(outcome, t)} · {scope}
          </span>
          {error && <span className="line-clamp-3 wrap-anywhere">{error}</span>}
        </span>
      }
    >
      <span className="flex h-6 max-w-52 items-center gap-1.5 rounded-sm border border-surface-border px-1.5 text-caption text-muted-foreground">
        <ComposioToolkitLogo slug={toolkit_slug} name={app} className="size-3.5" />
        <span className="truncate">{toolLabel(toolkit_slug, tool_slug)}</span>
        {calls.length > 1 && <span className="flex-none tabular-nums">×{calls.length}</span>}
        <OutcomeIcon outcome={outcome} />
      </span>
    </TooltipHint>
  )
}
