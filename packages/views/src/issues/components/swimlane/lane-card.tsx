/*
 * Draws one issue as a card in a swimlane cell, where the whole card is a link to that issue.
 * LaneCard spreads the drag marks and the peek props on one AppLink, so the same element is
 * dragged, peeked at and followed. LaneCardFace gets only the issue and uses no hooks, so what is
 * seen stays apart from what the card does.
 */
import type { ChildProgress } from '@quorvel/core/issues/queries/sub-issues.ts'
import { issueRouteRef } from '@quorvel/core/issues/refs/issue-ref.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { dragItem } from '@quorvel/ui/drag/marks.ts'
import { memo } from 'react'
import { AppLink } from '../../../navigation/app-link.tsx'
import { useIssuePeekLinkProps } from '../../peek/issue-click.ts'
import { PriorityIcon } from '../glyphs/priority-icon.tsx'

interface LaneCardProps {
  issue: Issue
  childProgress?: ChildProgress
  project?: Project
  /**
   * Turned round into isTarget: when true, the card is still marked as a drag item, but not as a
   * target for other cards.
   */
  disableSorting: boolean
}

// placeholder: the board's card, which shows what the person has chosen to see and can be changed in place
export const LaneCard = memo(function LaneCard({ issue, disableSorting }: LaneCardProps) {
  const paths = useWorkspacePaths()
  return (
    <AppLink
      {...dragItem(issue.id, { isTarget: !disableSorting })}
      {...useIssuePeekLinkProps(issue)}
      data-board-card=""
      data-peek-target={issue.id}
      href={paths.issueDetail(issueRouteRef(issue))}
      newTabTitle={issue.identifier}
      className="block rounded-board-card outline-none focus-visible:outline-2 focus-visible:outline-offset-2 focus-visible:outline-ring data-dragged:opacity-30"
    >
      <LaneCardFace issue={issue} />
    </AppLink>
  )
})

/**
 * The priority 'none' draws no icon, so the identifier moves to the start of the line. A long
 * title is cut after two lines.
 */
export const LaneCardFace = ({ issue: { identifier, title, priority } }: Pick<LaneCardProps, 'issue'>) => (
  <article
    data-qv="board-card"
    className="flex w-67 flex-col gap-2 rounded-board-card border border-surface-border bg-surface p-3 shadow-surface hover:bg-surface-hover"
  >
    <p className="flex items-center gap-1.5 text-caption text-muted-foreground">
      {priority !== 'none' && <PriorityIcon priority={priority} className="size-3.5" />}
      {identifier}
    </p>
    <p className="line-clamp-2 text-body">{title}</p>
  </article>
)
