/** Events of an issue that can wake an agent, in menu order. */
export const WAKEUP_EVENT_TYPES = [
  'task.queued',
  'task.dispatched',
  'task.started',
  'task.deferred',
  'task.waiting_local_directory',
  'task.completed',
  'task.failed',
  'task.cancelled',
  'issue.updated',
  'issue.status_changed',
  'issue.assignee_changed',
  'issue.parent_changed',
  'issue.project_changed',
  'issue.labels_changed',
  'issue.properties_changed',
  'issue.metadata_changed',
  'comment.created',
  'comment.updated',
  'comment.deleted',
  'comment.resolved',
  'comment.unresolved',
  'reaction.added',
  'reaction.removed',
  'attachment.attached',
  'attachment.detached',
] as const
export type WakeupEventType = (typeof WAKEUP_EVENT_TYPES)[number]

/** Actions of the timeline entries that wakeups write. */
export const WAKEUP_ACTIVITY_ACTIONS: ReadonlySet<unknown> = new Set([
  'wakeup_created',
  'wakeup_triggered',
  'wakeup_timed_out',
  'wakeup_paused',
  'wakeup_checkin',
])

export const RUN_END_EVENTS: readonly WakeupEventType[] = ['task.completed', 'task.failed', 'task.cancelled']
