import type { CommentRun } from '@quorvel/core/issues/timeline/comment-runs.ts'
import { useResolvedExpandStore } from '@quorvel/core/issues/timeline/thread-fold-stores.ts'
import type { TimelineItem } from '@quorvel/core/issues/timeline/timeline-view.ts'
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import { memo } from 'react'
import { ActivityBlock } from './activity/activity-block.tsx'
import { ResolvedThreadBar } from './folds/resolved-thread-bar.tsx'
import { estimateItem } from './rows/estimate-height.ts'
import { VirtualRow } from './rows/virtual-row.tsx'
import { InlineCommentRun } from './runs/inline-comment-run.tsx'
import { CommentCard } from './thread/comment-card.tsx'
import { threadCard } from './thread/thread-styles.ts'
import { useTimelineHost } from './timeline-host.ts'

interface TimelineItemRowProps {
  item: TimelineItem
  replies: readonly TimelineEntry[]
  runs: readonly CommentRun[]
  isLastActivity: boolean
  startsNear: boolean
}

/** A row of the timeline. One that nothing happened to is not drawn again. */
export const TimelineItemRow = memo(function TimelineItemRow(props: TimelineItemRowProps) {
  const { item, replies, startsNear } = props
  const { scroller } = useTimelineHost()
  return (
    <VirtualRow
      id={item.kind === 'activity-group' ? `activity-${item.id}` : `comment-${item.id}`}
      scroller={scroller}
      estimate={estimateItem(item, replies)}
      startsNear={startsNear}
      className="group/item scroll-my-4"
    >
      {() => <ItemContent {...props} />}
    </VirtualRow>
  )
})

function ItemContent({ item, replies, runs, isLastActivity }: TimelineItemRowProps) {
  const { issueId } = useTimelineHost()
  switch (item.kind) {
    case 'activity-group':
      return <ActivityBlock entries={item.entries} isLast={isLastActivity} />
    case 'resolved-bar':
      return (
        <ResolvedThreadBar
          entry={item.entry}
          replies={replies}
          onExpand={() => useResolvedExpandStore.getState().toggle(issueId, item.id)}
        />
      )
    case 'run':
      return item.entry ? (
        <CommentCard entry={item.entry} replies={replies} runs={runs} />
      ) : (
        <div className={threadCard}>
          <InlineCommentRun run={item.run} />
        </div>
      )
    case 'comment':
      return <CommentCard entry={item.entry} replies={replies} runs={runs} />
  }
}
