/*
 * Completes one user's inbox with notifications that have no issue, two snoozed ones and a history
 * of old ones. The new notifications are added under their own past times and then marked as read
 * together. After that, existing rows for two issues get a snooze period. The closing statement
 * adds an archived row for each issue of the workspace that this user has no notification about,
 * so it must run when the others are in place. It ignores rows without an issue there, because a
 * single NULL in the list of NOT IN would exclude every issue.
 */
import { docs } from '../../docs/docs.ts'
import { putIntoInbox } from '../../issues/notices.ts'
import { projects } from '../../projects/projects.ts'
import type { Cast } from './cast.ts'
import type { AgentKey, PersonKey } from './people.ts'

const hour = 3_600_000

interface DemoNotification {
  from: PersonKey | AgentKey
  /**
   * A positive number. The sign is turned when the clock is set.
   */
  hoursAgo: number
  type: string
  title: string
  body?: string
  details?: Record<string, unknown>
}

/**
 * Adds notifications without an issue: about documents, projects, requests of agents and failures. Must be called
 * after the inboxes were marked as read.
 */
export function addNotifications(cast: Cast, now: Date): void {
  const call = cast.as('mira')
  const { store, workspace, userId } = call
  // Counts forwards: `at(14)` is 14 hours from now and `at(-5)` five hours ago.
  const at = (hours: number) => new Date(now.getTime() + hours * hour).toISOString()
  // Found by its title. If there is no such document, the notification is still added, with an
  // undefined `doc_id`.
  const doc = docs.list(store, { workspaceId: workspace.id }).find(({ title }) => title === 'How sync works')
  const project = projects.list(store, { workspaceId: workspace.id })[0]
  const agentId = cast.actor('otis').id
  const notifications: DemoNotification[] = [
    {
      from: 'tomas',
      hoursAgo: 26,
      type: 'doc_mentioned',
      title: 'How sync works',
      body: '@Mira Halvorsen can you check the part about signatures?',
      details: { doc_id: doc?.id },
    },
    {
      from: 'ana',
      hoursAgo: 47,
      type: 'project_owner_joined',
      title: project?.title ?? '',
      details: { project_id: project?.id, joined_by: 'Ana Duarte' },
    },
    {
      from: 'otis',
      hoursAgo: 30,
      type: 'quick_create_failed',
      title: 'Could not create the issue',
      body: 'The machine went offline before the issue was written.',
      details: {
        original_prompt:
          'Write an issue about the crash that Nordwind reported this morning.\nAsk them for the build number.',
        agent_id: agentId,
      },
    },
    {
      from: 'otis',
      hoursAgo: 52,
      type: 'quick_create_unconfirmed',
      title: 'The issue may be missing',
      body: 'The run ended without naming an issue.',
      details: { original_prompt: 'Collect what customers said about the new map in one issue.', agent_id: agentId },
    },
    {
      from: 'fern',
      hoursAgo: 71,
      type: 'autopilot_paused',
      title: 'Morning triage',
      body: 'It has failed three times in a row. Look at its last run, then switch it on again.',
    },
  ]
  // The sender acts and the user from `call` receives. `from` and `hoursAgo` are split off first,
  // so that only the fields of the notification itself are passed on.
  for (const { from, hoursAgo, ...notification } of notifications)
    store.during({ now: () => at(-hoursAgo) }, () => putIntoInbox(cast.as(from), userId, notification))
  // Must follow the loop to reach the rows just added. It covers all rows of this user that have
  // no issue.
  store.db.run(`UPDATE inbox SET read = 1 WHERE user_id = ? AND issue_id IS NULL`, [userId])

  // Changes only rows that aren't archived. If the workspace has no issue with this number, the
  // inner query gives NULL and nothing is updated.
  const snooze = (issue: number, since: number, until: number) =>
    store.db.run(
      `UPDATE inbox SET snoozed_at = ?, snoozed_until = ? WHERE user_id = ? AND archived_at IS NULL
       AND issue_id = (SELECT id FROM issues WHERE workspace_id = ? AND number = ?)`,
      [at(since), at(until), userId, workspace.id, issue],
    )
  // Still asleep: snoozed five hours ago, with 14 hours to go.
  snooze(468, -5, 14)
  // Already awake again: the period ended 0.4 hours, or 24 minutes, ago.
  snooze(439, -3, -0.4)

  // Notifications that she has read over the past months.
  store.db.run(
    `INSERT INTO inbox (id, workspace_id, user_id, type, issue_id, actor_type, actor_id, title, details, read, archived_at, created_at)
     SELECT 'old-' || id, workspace_id, ?, 'status_changed', id, 'member', ?, title, json_object('to', status), 1, updated_at, updated_at
     FROM issues WHERE workspace_id = ? AND id NOT IN (SELECT issue_id FROM inbox WHERE user_id = ? AND issue_id IS NOT NULL)`,
    [userId, cast.actor('tomas').id, workspace.id, userId],
  )
}
