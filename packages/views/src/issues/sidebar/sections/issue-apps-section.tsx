/*
 * Sums up the app calls of an issue in a sidebar section. The calls are grouped by account scope
 * and app, and each group becomes a row with the tools used, the number of calls and the outcomes
 * that need attention. The section is absent while there are no calls. The header's count is the
 * number of groups, not of calls.
 */
import type { AppCall } from '@quorvel/core/api/endpoints/connected-apps.ts'
import { useIssueAppCalls } from '@quorvel/core/issues/timeline/use-issue-app-calls.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { useMemo, useState } from 'react'
import { ComposioToolkitLogo } from '../../../apps/composio-toolkit-logo.tsx'
import { OutcomeIcon } from '../../timeline/runs/app-calls/outcome-icon.tsx'
import { outcomeLabel } from '../../timeline/runs/app-calls/outcome-label.ts'
import { toolLabel } from '../../timeline/runs/app-calls/tool-label.ts'
import { IssueSidebarCollapsible } from '../issue-sidebar-frame.tsx'
import { IssueSidebarSectionHeader } from '../issue-sidebar-section-header.tsx'

/** Outcomes that are listed on a line of their own, most severe first. */
const NOTABLE = ['error', 'rejected', 'blocked', 'rate_limited', 'pending']

/** Sidebar section with the connected apps that agents have used for the issue. */
export function IssueAppsSection({ issueId }: { issueId: string }) {
  const { t } = useT('issues')
  const [open, setOpen] = useState(true)
  const { calls, appName } = useIssueAppCalls(issueId)
  // One app used through both the team and a personal account gives two groups, since the scope is
  // part of the key. Map.groupBy keeps the order in which the keys first occur, so the rows follow
  // the order of the calls.
  const groups = useMemo(
    () => [...Map.groupBy(calls, ({ account_scope, toolkit_slug }) => `${account_scope}:${toolkit_slug}`)],
    [calls],
  )
  // Comes after the hooks, which have to run in every render.
  if (groups.length === 0) return null
  return (
    <section>
      <IssueSidebarSectionHeader
        title={t(($) => $.app_calls.section_title)}
        open={open}
        onOpenChange={setOpen}
        count={groups.length}
      />
      <IssueSidebarCollapsible open={open} className="flex flex-col gap-1">
        {groups.map(([key, group]) => (
          <AppRow key={key} calls={group} name={appName(group[0]!.toolkit_slug)} />
        ))}
      </IssueSidebarCollapsible>
    </section>
  )
}

/** Row for an app that was used with one account. */
function AppRow({ calls, name }: { calls: readonly AppCall[]; name: string }) {
  const { t } = useT('issues')
  // Reading the first call is enough, because all calls of a group share app and scope. The list
  // must not be empty, which holds for groups made by Map.groupBy.
  const { toolkit_slug: toolkit, account_scope: scope } = calls[0]!
  // Groups once more by tool and shows a number only for repeated ones. Three calls with the tools
  // A, A and B become "A ×2, B", with each name passed through toolLabel.
  const tools = [...Map.groupBy(calls, ({ tool_slug }) => tool_slug)]
    .map(([tool, { length }]) => toolLabel(toolkit, tool) + (length > 1 ? ` ×${length}` : ''))
    .join(', ')
  // Starts from NOTABLE rather than from the calls, so that the order of severity is kept. Calls
  // with other outcomes, such as "ok", still count in the total but get no entry here. Two errors
  // and one pending call give error 2, then pending 1.
  const notable = NOTABLE.map((outcome) => ({
    outcome,
    count: calls.filter((call) => call.outcome === outcome).length,
  })).filter(({ count }) => count > 0)
  return (
    <div className="flex gap-2 px-5 py-1 text-caption text-muted-foreground">
      <ComposioToolkitLogo slug={toolkit} name={name} className="mt-0.5 size-4 text-micro" />
      <div className="min-w-0 flex-1">
        <p className="flex items-baseline gap-1.5">
          <span className="truncate text-label font-normal text-foreground">{name}</span>
          <span className="flex-none">
            {scope === 'personal' ? t(($) => $.app_calls.scope.personal) : t(($) => $.app_calls.scope.team)}
          </span>
        </p>
        <div className="flex items-center gap-2">
          <TooltipHint side="left" label={tools}>
            <p className="min-w-0 flex-1 truncate">{tools}</p>
          </TooltipHint>
          <span className="flex-none tabular-nums">{t(($) => $.app_calls.calls_count, { count: calls.length })}</span>
        </div>
        {notable.length > 0 && (
          <p className="flex flex-wrap gap-x-2.5">
            {notable.map(({ outcome, count }) => (
              <span key={outcome} className="flex items-center gap-1">
                <OutcomeIcon outcome={outcome} />
                {count} {outcomeLabel(outcome, t)}
              </span>
            ))}
          </p>
        )}
      </div>
    </div>
  )
}
