/*
 * Translates announcements into the event names that wakeup rules use, and decides whether a rule
 * applies. occurrencesIn turns each announcement into zero or more occurrences, and firesOn tests
 * one of them against one rule. isMet works separately from events: it reads the current state
 * from the store to check a rule's condition.
 */
import type { ActorRef } from '@quorvel/core/types/actor.ts'
import type { WakeupCondition } from '@quorvel/core/types/wakeup.ts'
import type { Announcement, Store } from '../engine/store.ts'
import { pullRequestsOf } from '../families/pull-requests.ts'
import { issues, type StoredIssue } from '../issues/issue.ts'
import { isFinished } from '../issues/show.ts'
import type { StoredWakeup } from './wakeups.ts'

/** An event on an issue, with the name that rules use for it. */
export interface Occurrence {
  type: string
  issueId: string
  actor?: ActorRef
  /**
   * The agent that the event's payload names, which can differ from the actor who caused it.
   */
  agentId?: string
}

/**
 * Holds the events whose name for rules can't be had by replacing the colon. It is looked up
 * before the pattern in same.
 */
const names: Record<string, string> = {
  'task:dispatch': 'task.dispatched',
  'task:running': 'task.started',
  'issue_labels:changed': 'issue.labels_changed',
  'issue_properties:changed': 'issue.properties_changed',
  'issue_metadata:changed': 'issue.metadata_changed',
  'issue_reaction:added': 'reaction.added',
  'issue_reaction:removed': 'reaction.removed',
  'issue_attachments:changed': 'attachment.attached',
}
/**
 * These keep their name except for the colon: task:completed becomes task.completed. A type found
 * neither here nor in names gives no occurrence.
 */
const same = /^(task:(queued|deferred|waiting_local_directory|completed|failed|cancelled)|comment:\w+|reaction:\w+)$/
/**
 * Each is both a key in the payload of issue:updated and, after "issue.", the name of an event.
 */
const flags = ['status_changed', 'assignee_changed', 'parent_changed', 'project_changed']

/** Converts the events for clients, so that no extra code has to report them. */
export function occurrencesIn(news: readonly Announcement[]): Occurrence[] {
  return news.flatMap(({ type, payload, actor }) => {
    const { issue, comment, agent_id } = payload as Record<string, { id?: string; issue_id?: string } | undefined>
    // Payloads carry the issue's id in different places; without any, no rule could match, so the
    // event is dropped.
    const issueId = payload['issue_id'] ?? issue?.id ?? comment?.issue_id
    if (typeof issueId !== 'string') return []
    const occurrence = (name: string): Occurrence => ({
      type: name,
      issueId,
      ...(actor && { actor }),
      ...(typeof agent_id === 'string' && { agentId: agent_id }),
    })
    // One update can give several occurrences: with status_changed and project_changed set, it
    // gives issue.updated, issue.status_changed and issue.project_changed.
    if (type === 'issue:updated')
      return ['updated', ...flags.filter((flag) => payload[flag])].map((name) => occurrence(`issue.${name}`))
    const name = names[type] ?? (same.test(type) ? type.replace(':', '.') : undefined)
    return name ? [occurrence(name)] : []
  })
}

/**
 * All conditions must hold. Events about the rule's own agent are skipped too, unless
 * filter_agent_id names that agent; even then, the agent must not be the actor.
 */
export const firesOn = (rule: StoredWakeup, { type, issueId, actor, agentId }: Occurrence): boolean =>
  issueId === rule.parent_id &&
  rule.event_types.includes(type) &&
  (!rule.filter_actor_id || (actor?.type === rule.filter_actor_type && actor?.id === rule.filter_actor_id)) &&
  (!rule.filter_agent_id || agentId === rule.filter_agent_id) &&
  // Events caused by the rule's own agent are ignored, because they would start it in an endless loop.
  !(actor?.type === 'agent' && actor.id === rule.agent_id) &&
  !(agentId === rule.agent_id && !rule.filter_agent_id)

export function isMet(store: Store, condition: WakeupCondition, issue: StoredIssue): boolean {
  switch (condition.type) {
    case 'issue_field': {
      if (condition.field === 'status') return issue.status === condition.value
      if (condition.field === 'assignee')
        return issue.assignee_type === condition.assignee_type && issue.assignee_id === condition.assignee_id
      if (condition.field === 'property') {
        // A property with several values matches if one of them is the wanted value.
        const held = issue.properties[condition.property_id]
        return Array.isArray(held) ? held.includes(condition.value) : held === condition.value
      }
      // Reached by the remaining kind of field, the label.
      const label = store.db.get('SELECT 1 FROM issue_labels WHERE issue_id = ? AND label_id = ?', [
        issue.id,
        condition.label_id,
      ])
      return label !== undefined
    }
    case 'children_done': {
      // Without a stage, ?2 is null and all sub-issues count; otherwise just those of that stage.
      const counts = store.db.get<{ total: number; ended: number }>(
        `SELECT count(*) AS total, count(*) FILTER (WHERE status_category IN ('done', 'closed')) AS ended
         FROM issues WHERE parent_issue_id = ? AND (?2 IS NULL OR stage = ?2)`,
        [issue.id, condition.stage ?? null],
      )
      // An issue without sub-issues is not met, though none of them is open. With three, of which
      // two have ended, it isn't met either.
      return counts !== undefined && counts.total > 0 && counts.ended === counts.total
    }
    case 'other_issue': {
      const other = issues.find(store, condition.issue_id)
      if (!other) return false
      if (condition.state === 'ended') return isFinished(other)
      // For done the category decides, so any status within it counts; other states are compared
      // with the status itself.
      return condition.state === 'done' ? other.status_category === 'done' : other.status === condition.state
    }
    case 'pull_request':
      // One matching pull request is enough. The last case asks for at least one check and none
      // running, whatever the results.
      return pullRequestsOf(store, issue.id).some((pull) => {
        if (condition.event === 'merged') return pull.state === 'merged'
        return condition.event === 'conflicts'
          ? pull.mergeable === 'conflicting'
          : !pull.checks_running && pull.checks_total > 0
      })
    default:
      return false
  }
}
