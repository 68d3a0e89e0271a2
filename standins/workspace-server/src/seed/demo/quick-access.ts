/*
 * Seeds the shortcuts of the calling user: quick actions that start an agent with a ready prompt,
 * and pins to issues and projects. The two functions share no state and can run in either order.
 * Both look up rows that must already exist, agents through the cast and issues in the database,
 * and pins whose target is missing are skipped.
 */
import type { Call } from '../../engine/call.ts'
import { records } from '../../engine/records.ts'
import { insert } from '../../engine/write.ts'
import { agents } from '../../families/agents.ts'
import type { Cast } from './cast.ts'
import type { Shelves } from './shelves.ts'

/** Adds a quick action without an assignee, and one whose agent the signed-in user may not start. */
export function addQuickActions(call: Call, cast: Cast): void {
  // The private agent borrows the runtime of this one, or gets an empty runtime id if the lookup
  // finds nothing.
  const fern = agents.find(call.store, cast.actor('fern').id)
  // Inserted before the list of actions, because the last action needs its new id.
  const personal = insert(call, agents, {
    workspace_id: call.workspace.id,
    owner_id: cast.actor('jonas').id,
    name: 'Juno',
    description: 'Keeps Jonas’s notes in order. Works for him alone.',
    avatar_url: 'emoji:🐢',
    runtime_id: fern?.['runtime_id'] ?? '',
    model: 'practice',
    visibility: 'workspace',
    permission_mode: 'private',
    invocation_targets: [],
    max_concurrent_tasks: 1,
  })
  const agent = (key: 'otis' | 'fern' | 'pico' | 'atlas') => cast.actor(key).id
  // The fourth entry, the description, is optional and its field is left out when absent. An empty
  // assignee id also makes the assignee type empty, so the two agree.
  for (const [name, assignee_id, prompt, description] of [
    [
      'Summarise the discussion',
      agent('otis'),
      'Summarise this discussion in five sentences: what was decided, and what is still open?',
      'Five sentences for people who come late.',
    ],
    [
      'Find the cause',
      agent('fern'),
      'Find the cause. Do not change anything yet; say where it is and how sure you are.',
      'Looks, and changes nothing.',
    ],
    ['Try it on a phone', agent('pico'), 'Try this on the slowest phone we have and write down what happens.'],
    ['Write the release note', agent('otis'), 'Write one sentence about this for the release notes, for drivers.'],
    ['Ask for a second opinion', '', 'Who has seen this before? Please write what you would do.'],
    ['Put it into Jonas’s notes', personal.id, 'Add what we learned here to the notes on routing.'],
  ] as const)
    insert(call, records('quick_action'), {
      workspace_id: call.workspace.id,
      owner_id: call.userId,
      name,
      ...(description && { description }),
      prompt,
      visibility: 'public',
      assignee_type: assignee_id && 'agent',
      assignee_id,
      status: 'active',
    })
}

/** Pins more items than the sidebar shows at once. They come after the views that are already pinned. */
export function pinThings(call: Call, { projects }: Shelves): void {
  const { store, workspace, userId } = call
  // The highest number comes first, so this picks the newest numbered issue that the user has in
  // progress.
  const issue = store.db.get(
    `SELECT id FROM issues WHERE workspace_id = ? AND assignee_id = ? AND status = 'in_progress' ORDER BY number DESC`,
    [workspace.id, userId],
  )
  // A number without an issue in this workspace yields an undefined id, which the loop below
  // passes over.
  const numbered = [484, 475, 470, 468, 463].map(
    (number) =>
      [
        'issue',
        store.db.get('SELECT id FROM issues WHERE workspace_id = ? AND number = ?', [workspace.id, number])?.['id'],
      ] as const,
  )
  const items = [['issue', issue?.['id']] as const, ['project', projects.mobile] as const, ...numbered]
  // Positions start at 3: the issue in progress gets 3, the project 4, issue 484 gets 5 and issue
  // 463 gets 9. A skipped item leaves a gap, and the order still holds.
  for (const [at, [item_type, item_id]] of items.entries())
    if (item_id)
      insert(call, records('pin'), {
        workspace_id: workspace.id,
        owner_id: userId,
        item_type,
        item_id,
        position: at + 3,
      })
}
