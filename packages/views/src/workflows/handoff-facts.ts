import type { WorkflowHandoffPreview } from '@quorvel/core/api/endpoints/workflows.ts'
import type { ActorRef } from '@quorvel/core/types/actor.ts'

/** The runs of a previous assignee, which would continue while the next one works on the issue. */
export interface OtherRuns {
  assignee: ActorRef
  /** Whether at least one of these runs has already started. */
  hasStarted: boolean
  oldestStart: string | undefined
}

/** What moving one or several issues would do. Nobody is listed twice. */
export interface HandoffFacts {
  /** Who gets the issues. */
  handlers: readonly ActorRef[]
  /** Who has the issues now. Null stands for nobody. */
  previous: readonly (ActorRef | null)[]
  /** Whether the current assignees are assigned again. */
  isSameHandler: boolean
  otherRuns: readonly OtherRuns[]
  /** Empty if the issues have different ones. */
  brief: string
}

const actor = (type: ActorRef['type'] | '', id: string): ActorRef | null => (type && id ? { type, id } : null)
const keyOf = (one: ActorRef | null) => one && `${one.type}:${one.id}`
const distinct = <T extends ActorRef | null>(actors: readonly T[]): T[] => [
  ...new Map(actors.map((one) => [keyOf(one), one])).values(),
]

export function handoffFacts(previews: readonly WorkflowHandoffPreview[]): HandoffFacts {
  const moves = previews
    .filter(({ handoff }) => handoff)
    .map((preview) => {
      const handler = actor(preview.handler_type, preview.handler_id)
      const previous = actor(preview.previous_assignee_type, preview.previous_assignee_id)
      const isSame = previous !== null && keyOf(previous) === keyOf(handler)
      return { handler, previous, isSame, runs: isSame ? [] : preview.previous_runs, brief: preview.brief }
    })
  const previous = distinct(moves.map((move) => move.previous))
  const [brief = '', ...otherBriefs] = new Set(moves.map((move) => move.brief))
  return {
    handlers: distinct(moves.flatMap(({ handler }) => handler ?? [])),
    previous,
    isSameHandler: moves.every(({ isSame }) => isSame),
    otherRuns: previous.flatMap((assignee) => {
      const runs = moves.flatMap((move) => (keyOf(move.previous) === keyOf(assignee) ? move.runs : []))
      if (!assignee || runs.length === 0) return []
      const hasStarted = runs.some(({ status }) => status === 'running' || status === 'dispatched')
      return { assignee, hasStarted, oldestStart: runs.flatMap(({ started_at }) => started_at || []).toSorted()[0] }
    }),
    brief: otherBriefs.length === 0 ? brief : '',
  }
}
