import type { WorkflowHandoffPreview } from '@quorvel/core/api/endpoints/workflows.ts'
import type { ActorRef } from '@quorvel/core/types/actor.ts'

export interface HandoffFacts {
  handler: ActorRef | null
  previous: ActorRef | null
  /** Whether the current assignee is assigned again. */
  isSameHandler: boolean
  /** Whether the previous assignee has runs that would continue while the next one works on the issue. */
  hasOtherRuns: boolean
  /** Whether at least one of these runs has already started. */
  hasStarted: boolean
  oldestStart: string | undefined
}

const actor = (type: ActorRef['type'] | '', id: string): ActorRef | null => (type && id ? { type, id } : null)

export function handoffFacts(preview: WorkflowHandoffPreview): HandoffFacts {
  const handler = actor(preview.handler_type, preview.handler_id)
  const previous = actor(preview.previous_assignee_type, preview.previous_assignee_id)
  const isSameHandler = previous !== null && previous.id === handler?.id && previous.type === handler.type
  const runs = preview.previous_runs
  const starts = runs.flatMap(({ started_at }) => started_at || [])
  return {
    handler,
    previous,
    isSameHandler,
    hasOtherRuns: runs.length > 0 && !isSameHandler,
    hasStarted: runs.some(({ status }) => status === 'running' || status === 'dispatched'),
    oldestStart: starts.toSorted()[0],
  }
}
