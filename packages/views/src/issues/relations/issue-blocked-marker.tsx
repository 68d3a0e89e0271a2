import { isIssueWaiting } from '@quorvel/core/issues/filters/relation-predicates.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { HoverCard, HoverCardContent, HoverCardTrigger } from '@quorvel/ui/components/hover-card.tsx'
import { IssueBlockedMarkerCard } from './issue-blocked-marker-card.tsx'
import { BlockedByIcon } from './relation-icons.tsx'

export interface IssueBlockedMarkerProps {
  issue: Issue
  /** How long the pointer rests before the card opens. */
  delay?: number
}

/** On rows and cards: how many issues this one waits for, and which ones for whoever points at it. */
export const IssueBlockedMarker = (props: IssueBlockedMarkerProps) =>
  isIssueWaiting(props.issue) ? <Marker {...props} /> : null

function Marker({ issue, delay }: IssueBlockedMarkerProps) {
  const { t } = useT('issues')
  const count = issue.blocked_count ?? 0
  return (
    <HoverCard>
      <HoverCardTrigger
        delay={delay}
        render={
          <span
            role="img"
            aria-label={t(($) => $.waiting.count, { count })}
            className="inline-flex flex-none cursor-default items-center gap-0.5 text-caption text-destructive tabular-nums"
          />
        }
      >
        <BlockedByIcon size={12} />
        {count}
      </HoverCardTrigger>
      <HoverCardContent align="start" className="w-80 p-2">
        <IssueBlockedMarkerCard issue={issue} />
      </HoverCardContent>
    </HoverCard>
  )
}
