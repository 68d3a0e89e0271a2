import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { retryableAgentFailureComment } from '@quorvel/core/issues/timeline/run-failure-notice.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import { ReadonlyContent } from '../../../rich-content/readonly-content.tsx'
import { AppCallChips } from '../runs/app-calls/app-call-chips.tsx'
import { SteerReceipts } from '../runs/steering/steer-receipts.tsx'
import { TaskCommentRetryButton } from '../runs/task-comment-retry-button.tsx'
import { useTimelineHost } from '../timeline-host.ts'
import { AttachmentList } from './attachment-list.tsx'

export function CommentBody({ entry }: { entry: TimelineEntry }) {
  const { t } = useT('issues')
  const { getActorName } = useActorName()
  const { issueId, userId } = useTimelineHost()
  const { id, attachments, content = '', actor_type, actor_id, actor_name, source_task_id: taskId } = entry
  return (
    <div className="pl-9">
      <div
        role="group"
        aria-label={t(($) => $.reply.annotations.source_label, {
          name: actor_name ?? getActorName(actor_type, actor_id),
        })}
        // Focusable, so that a passage can be selected and annotated by keyboard.
        // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex
        tabIndex={userId ? 0 : undefined}
        data-comment-content={id}
        data-find-unit={id}
        className="-mx-1 focus-inset rounded-sm px-1"
      >
        <ReadonlyContent content={content} attachments={attachments} />
      </div>
      <AttachmentList attachments={attachments} content={content} className="mt-2" />
      <SteerReceipts issueId={issueId} entry={entry} />
      {actor_type === 'agent' && taskId && <AppCallChips issueId={issueId} taskId={taskId} className="mt-2" />}
      {taskId && retryableAgentFailureComment(entry) && (
        <div className="mt-2">
          <TaskCommentRetryButton issueId={issueId} taskId={taskId} />
        </div>
      )}
    </div>
  )
}
