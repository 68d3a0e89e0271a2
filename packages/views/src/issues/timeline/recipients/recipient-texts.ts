import type { RecipientAction, RecipientEntry } from '@quorvel/core/issues/timeline/recipients.ts'
import type { Lookup } from '@quorvel/core/lib/use-t.ts'

// In these functions, `t` must belong to the namespace "issues".

export function actionLabel(action: RecipientAction, { state }: RecipientEntry, t: Lookup): string {
  switch (action) {
    case 'steer':
      return t(($) => $.comment.recipient_steer)
    case 'after_run':
      return t(($) => $.comment.recipient_after_run)
    case 'restart':
      return t(($) => $.comment.recipient_restart)
    case 'skip':
      return t(($) => $.comment.trigger_wont_trigger)
    default:
      return state.kind === 'queued' ? t(($) => $.comment.recipient_join) : t(($) => $.comment.trigger_will_start)
  }
}

/**
 * Returns undefined for the action that starts an idle agent. The menu then shows the state of the agent's runtime
 * instead.
 */
export function actionDescription(action: RecipientAction, { state, agent }: RecipientEntry, t: Lookup) {
  const { name } = agent
  switch (action) {
    case 'steer':
      return t(($) => $.comment.recipient_steer_desc, { name })
    case 'after_run':
      return t(($) => $.comment.recipient_after_run_desc)
    case 'restart':
      return t(($) => $.comment.recipient_restart_desc)
    case 'start':
      return state.kind === 'queued' ? t(($) => $.comment.recipient_join_desc, { name }) : undefined
    default:
      return undefined
  }
}

export function stateLabel({ state }: RecipientEntry, t: Lookup): string | undefined {
  switch (state.kind) {
    case 'queued':
      return t(($) => $.comment.recipient_state_queued)
    case 'starting':
      return t(($) => $.comment.recipient_state_starting)
    case 'running':
      return t(($) => $.comment.recipient_state_running)
    default:
      return undefined
  }
}

export function sourceLabel({ agent }: RecipientEntry, t: Lookup): string {
  switch (agent.source) {
    case 'issue_assignee':
      return t(($) => $.comment.trigger_source_issue_assignee)
    case 'mention_agent':
      return t(($) => $.comment.trigger_source_mention_agent)
    case 'mention_squad_leader':
      return t(($) => $.comment.trigger_source_mention_squad_leader)
    default:
      return t(($) => $.comment.trigger_source_unknown)
  }
}

export const chipToneClass = (action: RecipientAction): string =>
  action === 'steer' ? 'text-brand' : action === 'restart' ? 'text-destructive' : 'text-muted-foreground'
