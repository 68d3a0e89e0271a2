import { refresh } from '../cache/entries.ts'
import { issueKeys } from '../issues/keys.ts'
import {
  invalidateIssueOwnerProjections,
  invalidateLastActivitySortedIssueLists,
  invalidateUpdatedAtSortedIssueLists,
  onIssueAuxiliaryRevision,
} from '../issues/realtime/appliers.ts'
import { subscribedIssueKeys } from '../issues/side-keys.ts'
import type { Handler, RealtimeFamily } from './family.ts'
import { scheduleProjectActivityRefresh } from './project-activity.ts'

interface CommentChanged {
  comment?: { issue_id?: string }
  /** The event for a deleted comment has an id but no record. */
  issue_id?: string
  issue_revision?: number
}

/** Comments and other timeline entries of an issue. A mounted timeline also updates itself. */
export const commentEvents: RealtimeFamily = {
  attach(sync) {
    const { cache } = sync

    const onComment: Handler = ({ comment, issue_id, issue_revision }: CommentChanged, { ws, type }) => {
      const id = comment?.issue_id ?? issue_id
      if (!id) return
      refresh(cache, issueKeys.timeline(id))
      refresh(cache, issueKeys.attachments(id))
      if (!ws) return
      if (type === 'comment:created') invalidateUpdatedAtSortedIssueLists(cache, ws)
      invalidateLastActivitySortedIssueLists(cache, ws)
      scheduleProjectActivityRefresh(sync, ws)
      if (issue_revision === undefined) invalidateIssueOwnerProjections(cache, ws, id)
      else onIssueAuxiliaryRevision(cache, ws, id, issue_revision)
    }
    const onTimeline: Handler = ({ comment, issue_id }: CommentChanged) => {
      const id = comment?.issue_id ?? issue_id
      if (id) refresh(cache, issueKeys.timeline(id))
    }
    const onSubscriber: Handler = ({ issue_id }: { issue_id?: string }, { ws }) => {
      if (issue_id) refresh(cache, issueKeys.subscribers(issue_id))
      if (ws) refresh(cache, subscribedIssueKeys.all(ws))
    }

    return {
      inBurst: {
        'comment:created': onComment,
        'comment:updated': onComment,
        'comment:deleted': onComment,
        'comment:resolved': onTimeline,
        'comment:unresolved': onTimeline,
        'activity:created': onTimeline,
        'reaction:added': onTimeline,
        'reaction:removed': onTimeline,
        'subscriber:added': onSubscriber,
        'subscriber:removed': onSubscriber,
      },
    }
  },
}
