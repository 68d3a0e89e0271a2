/*
 * Turns a practice run into a list of timed steps, and holds the helpers with which those steps
 * write comments, issues and files. scriptOf picks a course from the request and builds the list
 * without doing any of the work: effects wait in the act callbacks. The list is built anew for
 * each step, so its delays and usage come from a generator seeded by the run's id and repeat
 * exactly. Chats, discussions, new issues and failures return early with their own ending, and
 * each path finishes the run in its last step.
 */
import { createHash } from 'node:crypto'
import { recordAppCalls } from './app-calls.ts'
import { insertFile } from '../files/files.ts'
import type { TaskUsage } from '@quorvel/core/types/task.ts'
import { threadOf } from '../issues/comment.ts'
import { createComment } from '../issues/edit-comments.ts'
import { createIssue, updateIssue } from '../issues/edit.ts'
import { identifierOf } from '../issues/issue.ts'
import { keepSource } from '../issues/source-context.ts'
import { notify } from '../issues/notices.ts'
import { composeAnswer, PIECES, sayPiece, saySuggestions, storeAnswer } from './chat-answer.ts'
import { answerInDiscussion, lookUp } from './conversation.ts'
import { agents } from '../families/agents.ts'
import { leaveEnvironment } from '../families/environments.ts'
import { squads } from '../families/squads.ts'
import { askForApp, useApp } from './ask-for-app.ts'
import { enter, finish, type Run, say } from './practice-run.ts'
import { queueRun, workerOf } from './runs.ts'

export interface Step {
  /** The delay after the previous step in milliseconds. */
  after: number
  /**
   * Effects belong in here. Anything done while the list is being built would be repeated for each
   * step.
   */
  act: (run: Run) => void
  /** The next step starts only after the user has decided about this step's request. */
  waitsForAnswer?: true
}

/** Returns a random number generator that is seeded by the run's id, because the script is generated again for each step. */
function chanceOf(id: string): (below: number) => number {
  // The first four bytes of the hash give a start value from 0 to 2^32 - 1.
  let state = createHash('sha256').update(id).digest().readUInt32LE()
  return (below) => {
    // Math.imul keeps the low 32 bits, where an ordinary product could exceed the integers that a
    // number holds exactly. The shift by 0 makes the result unsigned, so that the fraction below
    // is never negative.
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0
    // The fraction is less than 1, so the result lies between 0 and below - 1. A state of 2^31
    // with a limit of 700 gives 350.
    return Math.floor((state / 2 ** 32) * below)
  }
}

/**
 * The first match wins, so the order matters: "Export the photos" is about sync, although "export"
 * would match billing. The words also match inside longer ones, as "tile" does in "textile". The
 * last entry matches any text and must stay last.
 */
const areas = [
  {
    words: /sync|offline|queue|photo/i,
    files: ['sync/queue.ts', 'sync/merge.ts', 'sync/journal.ts'],
    test: 'pnpm test sync',
  },
  {
    words: /map|phone|android|ios|screen|tile/i,
    files: ['mobile/map-view.tsx', 'mobile/tile-cache.ts'],
    test: 'pnpm test mobile',
  },
  {
    words: /invoice|billing|export|csv|price/i,
    files: ['billing/totals.ts', 'billing/export.ts'],
    test: 'pnpm test billing',
  },
  { words: /./, files: ['dispatch/planner.ts', 'dispatch/regions.ts', 'api/visits.ts'], test: 'pnpm test dispatch' },
]

const ending =
  'This was a practice run: it shows how an agent works here, but no model is connected, so nothing outside of this issue has changed.'

/**
 * Takes two numbers from the generator. The smallest result is 20,000 input and 2000 output
 * tokens, with 80,000 tokens read from the cache, 6667 written to it and a cost of 900,000,000
 * ticks.
 */
function usageOf(chance: (below: number) => number): TaskUsage[] {
  const input = 20_000 + chance(90_000)
  const output = 2000 + chance(9000)
  return [
    {
      provider: 'practice',
      model: 'practice',
      input_tokens: input,
      output_tokens: output,
      cache_read_tokens: input * 4,
      cache_write_tokens: Math.round(input / 3),
      cost_usd_ticks: (input * 3 + output * 15) * 10_000,
    },
  ]
}

/** Returns the script to follow. It can be chosen by a word such as "practice:fail" in the request or issue. */
function courseOf({ plan, summary, issue }: Run): string {
  // The summary comes first in the searched text, so its word wins over one in the title or
  // description. Such a word also wins over the plan. "work" isn't in this list, because it is
  // what remains when nothing else is chosen.
  const asked = /practice:(fail|wait|ask|long|file|held|many|apps|send|connect)/.exec(
    `${summary} ${issue?.title} ${issue?.description}`,
  )
  return asked?.[1] ?? plan.course ?? 'work'
}

/** Returns the steps of a run from start to end. */
export function scriptOf(run: Run): Step[] {
  // The draws must keep their order, because each one changes all that follow. Usage is drawn
  // before the delays, so it doesn't depend on the course.
  const chance = chanceOf(run.id)
  const course = courseOf(run)
  const usage = usageOf(chance)
  const subject = `${run.issue?.title ?? ''} ${run.summary}`
  // The subject contains at least the space between its parts, so the last area matches even when
  // there is no issue and no summary. The fallback only satisfies the type.
  const { files, test } = areas.find(({ words }) => words.test(subject)) ?? { files: [], test: '' }
  const steps: Step[] = [{ after: 1000, act: (now) => enter(now, 'dispatch') }]
  // Adds up to the same time again to a delay: 700 becomes 700 to 1399 milliseconds.
  const add = (after: number, act: Step['act']) => steps.push({ after: after + chance(after), act })

  // The empty second step only makes the run stay in its waiting state for another 8 to 16
  // seconds.
  if (course === 'wait') {
    add(1000, (now) => enter(now, 'waiting_local_directory', { wait_reason: 'Another run uses this folder.' }))
    add(8000, () => {})
  }
  add(700, (now) => {
    // A run that was started by a comment leaves the issue's status alone. A rerun doesn't hand
    // out work to the squad a second time.
    enter(now, 'running')
    const { call, issue } = now
    if (issue?.status === 'todo' && now.source !== 'comment') updateIssue(call, issue.id, { status: 'in_progress' })
    if (now.leadsSquadId && now.source !== 'rerun') delegate(now, now.leadsSquadId)
  })
  if (course === 'send' || course === 'connect') {
    // Pushed directly, because add can't set waitsForAnswer. The app is used in a separate step,
    // since only a following step is held back until the user has decided.
    steps.push({ after: 600, act: (now) => askForApp(now, course), waitsForAnswer: true })
    add(200, (now) => useApp(now, course))
  }
  // Conversations read no files and end here. A failing one continues below instead, to reach the
  // steps that report the error.
  if ((run.chatSessionId || run.discussion) && course !== 'fail') {
    // The call_id connects this use of the tool with its result, which arrives in a later step.
    const search = { type: 'tool_use', tool: 'SearchIssues', call_id: 'search', input: { query: run.summary } } as const
    add(600, (now) => say(now, { type: 'thinking', content: 'Looking for what the workspace knows about this.' }))
    add(600, (now) => say(now, search))
    add(500, (now) => {
      const output = `${lookUp(now.call, now.summary).length} issues`
      say(now, { type: 'tool_result', tool: 'SearchIssues', call_id: 'search', output })
    })
    if (course === 'long') add(60_000, (now) => say(now, { type: 'thinking', content: 'Looking once more.' }))
    if (run.chatSessionId) {
      add(500, composeAnswer)
      // Each piece is a step of its own, so that the reply grows gradually. The answer is composed
      // before the first piece and stored after the last one.
      for (let piece = 0; piece < PIECES; piece += 1) add(180, (now) => sayPiece(now, piece))
      add(100, saySuggestions)
      add(200, storeAnswer)
    } else add(900, (now) => say(now, { type: 'text', content: answerInDiscussion(now) }))
    add(200, (now) => finish(now, 'completed', usage))
    return steps
  }
  add(1200, (now) => say(now, { type: 'thinking', content: 'Reading the issue, then the code that it is about.' }))
  // Text arrives in parts, as from a real model.
  add(500, (now) => say(now, { type: 'text', content: 'I will first look at ' }))
  add(300, (now) => say(now, { type: 'text', content: `\`${files[0]}\` and what calls it.` }))
  // With three files a round has ten steps, so the long course has 80 of them here instead of 10.
  const rounds = course === 'long' ? 8 : 1
  for (let round = 0; round < rounds; round += 1) {
    for (const [index, file] of files.entries()) {
      // Contains the round as well as the index, because the long course reads the same files
      // again and each result must find its own call.
      const call_id = `read-${round}-${index}`
      add(900, (now) => say(now, { type: 'tool_use', tool: 'Read', call_id, input: { file_path: file } }))
      // The count is made up from the length of the path, so it stays the same in each round:
      // "sync/queue.ts" has 13 characters and gives 131 lines.
      add(400, (now) =>
        say(now, { type: 'tool_result', tool: 'Read', call_id, output: `${40 + file.length * 7} lines` }),
      )
    }
    // The search below starts and ends before this call has its result, so only the id tells which
    // result belongs to which call.
    const call_id = `test-${round}`
    add(1500, (now) => say(now, { type: 'tool_use', tool: 'Bash', call_id, input: { command: test } }))
    // Another tool runs while the tests are still running.
    const search = { tool: 'Grep', call_id: `search-${round}` }
    add(700, (now) => say(now, { type: 'tool_use', ...search, input: { pattern: 'retry', path: files[0] } }))
    add(300, (now) => say(now, { type: 'tool_result', ...search, output: 'No matches' }))
    add(4000, (now) => say(now, { type: 'tool_result', tool: 'Bash', call_id, output: '42 passed, 2 failed' }))
  }

  // The result of this run is a new issue, so it skips the edit and the closing comment. A failing
  // run doesn't get here and creates no issue.
  if (run.source === 'quick_create' && course !== 'fail') {
    add(1500, (now) => writeIssue(now))
    add(500, (now) => finish(now, 'completed', usage))
    return steps
  }
  // Ends without an answer in the issue, but still reports its usage.
  if (course === 'fail') {
    add(1500, (now) => say(now, { type: 'error', content: 'The tests could not be started.' }))
    add(500, (now) =>
      finish(now, 'failed', usage, { error: 'The tests could not be started.', failure_reason: 'agent_error' }),
    )
    return steps
  }
  if (course === 'many')
    for (let index = 0; index < 30; index += 1) {
      // Thirty quick pairs of call and result, from "part-1.ts" with 20 lines to "part-30.ts" with
      // 49, in the folder of the first file.
      const read = { tool: 'Read', call_id: `many-${index}` }
      const path = `${files[0]?.split('/')[0]}/part-${index + 1}.ts`
      add(60, (now) => say(now, { type: 'tool_use', ...read, input: { file_path: path } }))
      add(30, (now) => say(now, { type: 'tool_result', ...read, output: `${index + 20} lines` }))
    }
  if (course === 'apps') add(800, (now) => recordAppCalls(now.call, now.issue?.id ?? '', now.id, now.agentId))
  // A run that asks a question changes nothing before it has the answer.
  if (course !== 'ask') {
    const [file = ''] = files
    const input = { file_path: file, old_string: 'return later', new_string: 'return merge(earlier, later)' }
    add(3000, (now) => say(now, { type: 'tool_use', tool: 'Edit', call_id: 'edit', input }))
    add(500, (now) => say(now, { type: 'tool_result', tool: 'Edit', call_id: 'edit', output: `Changed ${file}` }))
    add(1200, (now) => say(now, { type: 'tool_use', tool: 'Bash', call_id: 'last', input: { command: test } }))
    add(4000, (now) => say(now, { type: 'tool_result', tool: 'Bash', call_id: 'last', output: '44 passed' }))
  }
  if (asksForEnvironment(run)) add(800, (now) => leaveRunning(now))
  add(1500, (now) => {
    // A reply from the plan replaces the whole text, even the question of the "ask" course. The
    // report is created before the comment, which needs its id as an attachment.
    const reply =
      now.plan.reply ??
      (course === 'ask' ? `Which of the two should win, the earlier edit or the later one? ${ending}` : ending)
    say(now, { type: 'text', content: reply })
    answer(now, reply, course === 'file' ? [deliverReport(now)] : [])
  })
  if (course === 'held') {
    // A command still waits for permission after the agent has answered.
    const push = { tool: 'Bash', call_id: 'held' }
    // The result takes 90 to 180 seconds. The run finishes only after it, so it stays open long
    // after its comment has appeared.
    add(300, (now) => say(now, { type: 'tool_use', ...push, input: { command: 'git push' } }))
    add(90_000, (now) => say(now, { type: 'tool_result', ...push, output: 'Pushed' }))
  }
  add(500, (now) => {
    // The issue goes to review only if it is still in progress. After a question it stays there,
    // because the work isn't done, and a run started by a comment doesn't move it.
    const { call, issue, source } = now
    if (issue?.status === 'in_progress' && source !== 'comment' && course !== 'ask')
      updateIssue(call, issue.id, { status: 'in_review' })
    finish(now, 'completed', usage)
  })
  return steps
}

/** Starts runs for the other agents of a squad. */
function delegate({ call, agentId, issue, summary }: Run, squadId: string): void {
  const members = squads.find(call.store, squadId)?.members ?? []
  // Leaves out the leader itself, which would otherwise start its own run again. For people and
  // archived agents workerOf returns nothing, so they get no run.
  for (const { member_type, member_id } of members)
    if (issue && member_id !== agentId && workerOf(call, member_type, member_id))
      queueRun(call, {
        agentId: member_id,
        issue,
        source: 'assignment',
        squad_id: squadId,
        ...(summary && { trigger_summary: summary }),
      })
}

/** Replies in the thread that started the run, or starts a new one. */
function answer({ call, issue, id, triggerCommentId }: Run, content: string, attachment_ids: string[]) {
  if (!issue) return
  // The reply is attached to the first comment of the thread, even if the run was started by a
  // comment further down.
  const root = triggerCommentId && threadOf(call, triggerCommentId)[0]
  createComment(call, issue.id, { content, source_task_id: id, attachment_ids, ...(root && { parent_id: root.id }) })
}

/**
 * Checks for the word "environment" in all languages of the interface, because the client writes this request in
 * the user's language.
 */
const asksForEnvironment = ({ source, summary }: Run) =>
  source === 'comment' && /environment|环境|環境|환경|окружени|environnement|entorno/i.test(summary)

function leaveRunning({ call, id, agentId, issue }: Run): void {
  // An agent without a runtime leaves nothing behind, and neither does a run without an issue.
  const runtimeId = agents.find(call.store, agentId)?.runtime_id
  if (issue && runtimeId) leaveEnvironment(call, issue.id, { id, runtime_id: runtimeId, agent_id: agentId })
}

/** Creates a file for the agent's last comment, and returns its id. */
function deliverReport({ call, issue, agentId }: Run): string {
  const report = `# ${issue?.title ?? 'Report'}\n\n| check | result |\n| --- | --- |\n| tests | 44 passed |\n| types | no errors |\n`
  const file = { filename: 'report.md', contentType: 'text/markdown', bytes: Buffer.from(report) }
  return insertFile(call.store, { ...file, workspaceId: call.workspace.id, ownerId: agentId }).id
}

/** Uses the first line of the request as the title and the rest as the description. */
function writeIssue({ call, summary, newIssue, newIssueSource }: Run) {
  // "Fix export", an empty line and "Totals are wrong" become a title and a description. Both
  // replace those in newIssue, but an empty description is omitted and keeps the one given there.
  // Titles are cut after 200 characters.
  const [title = '', ...rest] = summary.trim().split('\n')
  const description = rest.join('\n').trim()
  const issue = createIssue(call, { ...newIssue, title: title.slice(0, 200), ...(description && { description }) })
  if (newIssueSource) keepSource(call, issue.id, newIssueSource)
  const details = { identifier: identifierOf(call, issue), original_prompt: summary }
  notify(call, issue, [call.userId], { type: 'quick_create_done', details })
}
