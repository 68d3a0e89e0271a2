/*
 * Shows event filters as a row of short chips, each with a tooltip that holds its full text. An
 * empty list gets a text of its own, and rules beyond the limit are only counted.
 */
import type { WebhookEventFilter } from '@quorvel/core/api/endpoints/autopilots.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { ListFilter } from 'lucide-react'

const SUMMARY_RULE_LIMIT = 3

/** Summarises in one line which events start an autopilot. */
export function WebhookEventFilterSummary({ filters }: { filters: readonly WebhookEventFilter[] }) {
  const { t } = useT('autopilots')
  // Five filters give 2, shown as "+2". With fewer than three it is negative, so the count is
  // rendered only above zero.
  const hiddenCount = filters.length - SUMMARY_RULE_LIMIT
  return (
    <div className="flex min-w-0 flex-wrap items-center gap-1.5 text-caption text-muted-foreground">
      <ListFilter size={14} role="img" aria-label={t(($) => $.dialog.event_filter_label)} className="flex-none" />
      {filters.length === 0 && t(($) => $.trigger_row.event_filter_summary_all)}
      {filters.slice(0, SUMMARY_RULE_LIMIT).map((rule, index) => (
        <RuleChip key={index} rule={rule} />
      ))}
      {hiddenCount > 0 && <span className="tabular-nums">+{hiddenCount}</span>}
    </div>
  )
}

function RuleChip({ rule: { event, actions = [], conditions = [] } }: { rule: WebhookEventFilter }) {
  const { t } = useT('autopilots')
  const actionText = actions.join(', ')
  // This is `false` without conditions. The tooltip filters out such empty parts, so that no
  // separator is left over: "push · opened, closed" or just "push".
  const conditionText =
    conditions.length > 0 && t(($) => $.trigger_row.event_filter_summary_conditions, { count: conditions.length })
  return (
    <DeferredTooltip
      content={[event, actionText, conditionText].filter(Boolean).join(' · ')}
      trigger={
        <span className="max-w-full truncate rounded-xs bg-muted px-1.5 leading-[18px]">
          <span className="font-mono text-foreground">{event}</span>
          {actionText && ` ${actionText}`}
          {conditionText && ` · ${conditionText}`}
        </span>
      }
    />
  )
}
