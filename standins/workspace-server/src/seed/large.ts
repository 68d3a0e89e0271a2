/*
 * Enlarges a workspace that already has data. New issues are copied from existing ones and
 * inserted directly, with numbers that continue the workspace's counter, which is moved forward
 * once at the end. A long chat and full inboxes follow, and the inboxes have to come after the
 * issues because they are filled from them.
 */
import { setCatalogSize } from '../apps/catalog.ts'
import { chats, messagesOf } from '../chat/chats.ts'
import { onBehalfOf } from '../engine/background.ts'
import { memberships, workspaces } from '../engine/people.ts'
import type { Store } from '../engine/store.ts'
import { catalogOf } from '../families/statuses.ts'
import { issues, priorities, type StoredIssue } from '../issues/issue.ts'
import { addLongTalk } from './long-talk.ts'

/**
 * The titles pick from these two lists by fixed remainders of 10 and 6, so a changed length needs
 * a change there too.
 */
const subjects = ['Invoice', 'Route', 'Photo', 'Visit', 'Reminder', 'Signature', 'Calendar', 'Map', 'Report', 'Address']
const troubles = [
  'is missing',
  'loads slowly',
  'is sent twice',
  'shows the wrong day',
  'cannot be changed',
  'has no name',
]

/** Adds tens of thousands of issues, to test long lists. Their content doesn't matter. */
export function seedLarge(store: Store, count: number): void {
  const workspace = workspaces.list(store)[0]
  if (!workspace) return
  setCatalogSize(store, 1500)
  // Read before anything is added, so new issues are never used as models. Top-level issues are
  // taken so that each model has no parent.
  const models = store.db
    .all<{ id: string }>('SELECT id FROM issues WHERE workspace_id = ? AND parent_issue_id IS NULL', [workspace.id])
    .flatMap(({ id }) => issues.find(store, id) ?? [])
  const catalog = catalogOf(store, workspace.id)
  // The name of the counter that holds the last issue number of this workspace. A missing counter
  // means that numbering starts at 1.
  const counter = `issues:${workspace.id}`
  const start = store.db.get<{ value: number }>('SELECT value FROM counters WHERE name = ?', [counter])?.value ?? 0
  const now = Date.parse(store.now())
  const labels = store.db.all<{ id: string }>(
    `SELECT id FROM records WHERE kind = 'label' AND workspace_id = ? AND document ->> 'resource_type' = 'issue'`,
    [workspace.id],
  )
  let parent: string | null = null
  for (let index = 1; index <= count; index += 1) {
    // Without models the remainder is NaN and the lookup gives undefined. The function then
    // returns in the first round, before it has inserted an issue or moved the counter.
    const model = models[index % models.length]
    // Most issues are finished, as in real workspaces.
    const status = catalog[index % 5 === 0 ? index % catalog.length : catalog.length - 2]
    if (!model || !status) return
    // Goes through all five priorities in a mixed order: the first five issues take positions 2,
    // 4, 1, 3 and 0.
    const priority = priorities[(index * 7) % 5] ?? 'none'
    // Issues are ten minutes apart, and the last one is created now. With 50,000 of them, the
    // first is about 347 days old.
    const time = new Date(now - (count - index) * 600_000).toISOString()
    // Starts from the model to get fields such as the creator or project. Whatever has to be
    // unique or consistent for the new issue is replaced, including its links to duplicates and
    // blockers.
    const issue: StoredIssue = {
      ...model,
      id: store.newId(),
      number: start + index,
      title: `${subjects[index % 10]} ${index} ${troubles[index % 6]}`,
      description: null,
      status: status.key,
      status_category: status.category,
      priority,
      priority_rank: priorities.indexOf(priority),
      position: index,
      // Every fourth issue is a sub-issue of the previous one.
      parent_issue_id: index % 4 === 0 ? parent : null,
      properties: {},
      duplicate_of_id: null,
      status_before_duplicate: null,
      blocked_count: 0,
      revision: 1,
      created_at: time,
      updated_at: time,
      last_activity_at: time,
    }
    issues.insert(store, issue)
    // Kept for each issue, but used just by multiples of four. Issue 8 belongs to issue 7, which
    // has no parent, so sub-issues are never nested.
    parent = issue.id
    // Each third issue gets a label. If there are none, the lookup gives undefined and nothing is
    // inserted.
    const label = index % 3 === 0 && labels[index % labels.length]
    if (label) store.db.run('INSERT INTO issue_labels (label_id, issue_id) VALUES (?, ?)', [label.id, issue.id])
  }
  // Sets the counter to the highest number given out here, so that the next issue doesn't repeat
  // one.
  store.db.run('UPDATE counters SET value = ? WHERE name = ?', [start + count, counter])
  addEndlessTalk(store)
  fillInboxes(store, workspace.id)
  // Updates SQLite's statistics. Otherwise it would scan the many issues first instead of the few runs.
  store.db.exec('ANALYZE')
}

/**
 * The limit for each member, not for the workspace.
 */
const NOTIFICATIONS = 2000

/** Notifies everybody about the latest issues. */
function fillInboxes(store: Store, workspaceId: string): void {
  // One statement per member copies the newest issues within the database. The id joins the issue
  // and the user, which keeps it unique when several members hear of the same issue. Those with a
  // number divisible by three stay unread.
  for (const { owner_id: userId } of memberships.list(store, { workspaceId }))
    store.db.run(
      `INSERT INTO inbox (id, workspace_id, user_id, type, issue_id, title, details, read, created_at)
       SELECT 'large-' || id || ?, workspace_id, ?, 'issue_created', id, title, '{}', number % 3 > 0, created_at
       FROM issues WHERE workspace_id = ? ORDER BY number DESC LIMIT ?`,
      [userId, userId, workspaceId, NOTIFICATIONS],
    )
}

/** Makes the longest chat of the demonstration much longer. */
function addEndlessTalk(store: Store): void {
  // Takes the first pinned chat. Without one, or if it has no messages, nothing is added. The new
  // messages end the day before its first message, so the existing ones stay last.
  const chat = chats.list(store).find(({ pinned }) => pinned)
  const call = chat && onBehalfOf(store, chat.workspace_id, chat.owner_id)
  const [first] = chat ? messagesOf(store, chat) : []
  if (call && first) addLongTalk(call, chat, 1000, new Date(first.created_at))
}
