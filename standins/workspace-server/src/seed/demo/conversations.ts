/*
 * Builds one long issue thread about start times on phones, followed by a failed and a finished
 * run of Pico. A shared counter of hours moves forward with each comment, and reactions, runs and
 * hand-offs are placed relative to it, so the order of the calls decides the dates. At the end it
 * links a local directory to the mobile project. The issue with number 469 and the shelves must
 * exist first.
 */
import { insert } from '../../engine/write.ts'
import { createComment, reactToComment, resolveComment } from '../../issues/edit-comments.ts'
import { findIssue } from '../../issues/issue.ts'
import { leaveActivity } from '../../issues/notices.ts'
import { resources } from '../../projects/resources.ts'
import { recordAppCalls } from '../../runs/app-calls.ts'
import { keepReceipt } from '../../runs/receipts.ts'
import type { Cast } from './cast.ts'
import { addPastRun, used } from './past-run.ts'
import { agents, type PersonKey } from './people.ts'
import type { Shelves } from './shelves.ts'

const hour = 3_600_000

const phones = [
  ['Nokia G10', 1320],
  ['Moto E13', 1180],
  ['Galaxy A03', 1410],
  ['Redmi A2', 1260],
  ['Pixel 4a', 690],
  ['Xperia 10', 840],
  ['Galaxy A14', 960],
  ['Oppo A17', 1150],
  ['Honor X6', 1090],
  ['Realme C33', 1210],
] as const
const remarks = ['Measured twice, same figure.', 'Most of it is the map.', 'Half of that is the database.'] as const
const voices: PersonKey[] = ['priya', 'tomas', 'jonas']

/** Adds a very long discussion with comments and runs in every state. */
export function addConversations(cast: Cast, { projects }: Shelves, now: Date): void {
  const mira = cast.as('mira')
  const { store, workspace } = mira
  const issue = findIssue(mira, `${workspace.issue_prefix}-469`)
  const everyAgent = Object.keys(agents).map((key) => cast.actor(key as keyof typeof agents).id)
  // Runs the callback under a clock set that many hours back and hands on its result, so a new
  // comment's id can be used at once.
  const at = <Answer>(ago: number, happens: () => Answer): Answer =>
    store.during({ now: () => new Date(now.getTime() - ago * hour).toISOString() }, happens)
  let ago = 230
  // Each call moves the counter 0.3 hours, or 18 minutes, closer to now before it writes. All
  // agents are passed as suppressed, even for the comment that mentions Pico, whose runs are added
  // by hand below.
  const say = (by: PersonKey, content: string, parent_id?: string) =>
    at((ago -= 0.3), () =>
      createComment(cast.as(by), issue.id, {
        content,
        suppress_agent_ids: everyAgent,
        ...(parent_id && { parent_id }),
      }),
    )

  for (const round of ['4.11', '4.12', '4.13'])
    for (const [index, [phone, ms]] of phones.entries()) {
      // Version 4.13 takes 70 % of the base time, and the index adds a little. The Pixel 4a, at
      // index 4, goes from 690 + 28 = 718 ms to 483 + 28 = 511 ms.
      const took = Math.round(ms * (round === '4.13' ? 0.7 : 1) + index * 7)
      const root = say(voices[index % 3]!, `**${phone}** with ${round}: ${took} ms to the first visit`)
      // Shifting the index by one makes sure that the reply comes from someone other than the
      // author.
      const reply = say(voices[(index + 1) % 3]!, remarks[index % 3]!, root.id)
      if (index % 4 === 0) say('mira', 'Noted in the table.', root.id)
      at(ago, () => {
        if (index % 5 === 0) reactToComment(mira, root.id, took < 1000 ? '🎉' : '👀', true)
        // In the first round, even phones have the opening comment resolved and odd ones the
        // reply, so both cases occur.
        if (round === '4.11') resolveComment(cast.as('priya'), index % 2 === 0 ? root.id : reply.id, true)
      })
    }

  const pico = cast.actor('pico').id
  const asked = say('priya', cast.mention('@Pico try the three slowest phones once more'))
  // The helper returns a list for each step, so the thirty lists are flattened into one.
  const reads = Array.from({ length: 30 }, (_, index) =>
    used('Read', { file_path: `mobile/startup/step-${index + 1}.ts` }, `${40 + index} lines`),
  ).flat()
  // Adds a run that answers the mention and returns its id. Giving a reason makes it a failed run.
  const run = (hoursAgo: number, failed?: string) =>
    addPastRun(
      cast.as('priya'),
      { agentId: pico, issue, source: 'comment', trigger_comment_id: asked.id, trigger_summary: asked.content },
      {
        ended: new Date(now.getTime() - hoursAgo * hour).toISOString(),
        seconds: 1140,
        steps: reads,
        ...(failed && { failed }),
      },
    )
  const failed = run(ago - 0.5, 'The Nokia did not answer. Somebody has taken its cable.')
  at(ago - 0.5, () =>
    createComment(cast.as('pico'), issue.id, {
      content: 'The Nokia did not answer. Somebody has taken its cable.',
      type: 'system',
      source_task_id: failed,
      parent_id: asked.id,
    }),
  )
  // Lands 0.3 hours after the mention, while the failed run ends 0.5 hours after it and lasted 19
  // minutes. The comment therefore falls within that run, and the receipt ties the two together.
  const late = say('tomas', 'Leave out the tablet', asked.id)
  keepReceipt(mira, late.id, failed, { agent_id: pico, status: 'failed', failure_reason: 'turn_ended' })
  // The counter has moved on by one comment since the failed run, so this one ends about 1.8 hours
  // after it.
  const finished = run(ago - 2)
  at(ago - 2, () => {
    recordAppCalls(mira, issue.id, finished, pico)
    createComment(cast.as('pico'), issue.id, {
      content: 'All three are below 900 ms now. The figures are in the shared table.',
      source_task_id: finished,
      parent_id: asked.id,
    })
  })
  const handoff = (to: 'pico' | 'atlas', round: number) => ({
    kind: 'member',
    to_type: 'agent',
    to_id: cast.actor(to).id,
    round,
  })
  at(ago - 3, () => leaveActivity(cast.as('fern'), issue, 'squad_handoff', handoff('atlas', 1)))
  at(ago - 4, () => leaveActivity(cast.as('fern'), issue, 'squad_handoff', handoff('pico', 2)))

  insert(mira, resources, {
    workspace_id: workspace.id,
    parent_id: projects.mobile,
    resource_type: 'local_directory',
    resource_ref: { local_path: '/Users/priya/code/app', daemon_id: 'mac', execution_mode: 'worktree', label: 'App' },
  })
}
