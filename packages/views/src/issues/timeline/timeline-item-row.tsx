import type { CommentRun } from '@quorvel/core/issues/timeline/comment-runs.ts'
import { isDeletedComment } from '@quorvel/core/issues/mutations/comment-threads.ts'
import { useResolvedExpandStore } from '@quorvel/core/issues/timeline/thread-fold-stores.ts'
import type { TimelineItem } from '@quorvel/core/issues/timeline/timeline-view.ts'
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import { memo } from 'react'
import { ActivityBlock } from './activity/activity-block.tsx'
import { ResolvedThreadBar } from './folds/resolved-thread-bar.tsx'
import { ResolvedToggleReveal, toggleResolvedThread } from './folds/resolved-toggle-reveal.tsx'
import { VirtualThreadRow } from './rows/virtual-thread-row.tsx'
import { AgentRunComment } from './thread/agent-run-comment.tsx'
import { CommentCard } from './thread/comment-card.tsx'
import { useTimelineHost } from './timeline-host.ts'

interface TimelineItemRowProps {
  item: TimelineItem
  replies: readonly TimelineEntry[]
  runs: readonly CommentRun[]
  isLastActivity: boolean
  /** The estimated height of the row in pixels. */
  estimate: number
  startsNear: boolean
}

export const TimelineItemRow = memo(function TimelineItemRow(props: TimelineItemRowProps) {
  const { item, estimate, startsNear } = props
  const { scroller } = useTimelineHost()
  return (
    <VirtualThreadRow
      id={item.kind === 'activity-group' ? `activity-${item.id}` : `comment-${item.id}`}
      taskId={item.kind === 'run' ? item.run.task.id : undefined}
      scroller={scroller}
      estimate={estimate}
      startsNear={startsNear}
      className="group/item scroll-my-4"
    >
      {() => <ItemContent {...props} />}
    </VirtualThreadRow>
  )
})

function ItemContent(props: TimelineItemRowProps) {
  const { item, isLastActivity } = props
  const { issueId } = useTimelineHost()
  const isExpanded = useResolvedExpandStore(({ expanded }) => expanded[issueId]?.has(item.id) === true)
  if (item.kind === 'activity-group')
    return <ActivityBlock id={item.id} entries={item.entries} isLast={isLastActivity} />
  const { entry } = item
  const isFolded = Boolean(entry?.resolved_at) && !isExpanded
  return (
    <ResolvedToggleReveal key={String(isFolded)} id={item.id}>
      {entry && isFolded ? (
        <ResolvedThreadBar
          entry={entry}
          replies={props.replies}
          onExpand={() => toggleResolvedThread(issueId, item.id)}
        />
      ) : item.kind === 'run' ? (
        <AgentRunComment
          run={item.run}
          reply={entry}
          standalone
          isAnswered={props.replies.some((reply) => !isDeletedComment(reply))}
        >
          {(published) => <CommentCard entry={published} replies={props.replies} runs={props.runs} />}
        </AgentRunComment>
      ) : (
        <CommentCard entry={item.entry} replies={props.replies} runs={props.runs} />
      )}
    </ResolvedToggleReveal>
  )
}
