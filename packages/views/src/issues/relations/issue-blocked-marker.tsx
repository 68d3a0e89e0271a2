import { isIssueWaiting } from '@quorvel/core/issues/filters/relation-predicates.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { HoverCard, HoverCardContent, HoverCardTrigger } from '@quorvel/ui/components/hover-card.tsx'
import { IssueBlockedMarkerCard } from './issue-blocked-marker-card.tsx'
import { BlockedByIcon } from './relation-icons.tsx'

export interface IssueBlockedMarkerProps {
  issue: Issue
  /** How long the pointer must hover before the card opens, in milliseconds. */
  delay?: number
}

/** Shows on rows and cards how many issues block this one. Hovering opens a card that lists them. */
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
