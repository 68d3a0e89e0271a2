import type { Lookup } from '@quorvel/core/lib/use-t.ts'
import type { TriggerOutcome } from '@quorvel/core/types/comment.ts'

export interface OutcomeMessage {
  text: string
  kind: 'success' | 'info' | 'error'
}

/** Returns the message to show after a quick action, which posts a comment. `outcome` says what the comment has started. */
export function outcomeMessage(
  outcome: Pick<TriggerOutcome, 'status'> | undefined,
  targetName: string,
  t: Lookup,
): OutcomeMessage {
  switch (outcome?.status) {
    case 'queued':
      return { kind: 'success', text: t(($) => $.detail.quick_action_queued, { name: targetName }) }
    case 'coalesced':
      return { kind: 'info', text: t(($) => $.detail.quick_action_coalesced, { name: targetName }) }
    case 'deferred':
      return { kind: 'info', text: t(($) => $.detail.quick_action_deferred, { name: targetName }) }
    case 'blocked':
      return { kind: 'error', text: t(($) => $.detail.quick_action_blocked, { name: targetName }) }
    default:
      return { kind: 'info', text: t(($) => $.detail.quick_action_posted) }
  }
}
