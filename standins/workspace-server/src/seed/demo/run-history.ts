/*
 * Seeds finished agent runs with their transcripts and usage. A table lists the runs on one issue
 * from oldest to newest, and a shared helper turns each entry into a call of addPastRun, with
 * times counted back from the given moment. Runs without a status of their own get a short
 * generated transcript; one later run gets a long one that shows many kinds of step, and a last
 * run goes to a second issue. Both issues and the cast must exist beforehand.
 */
import type { AgentTask, TaskUsage } from '@quorvel/core/types/task.ts'
import { encodePng } from '../../files/png.ts'
import { findIssue } from '../../issues/issue.ts'
import type { Cast } from './cast.ts'
import { addPastRun, type Step, used } from './past-run.ts'
import type { AgentKey, PersonKey } from './people.ts'

const hour = 3_600_000

/**
 * Counts are given in thousands, and the cache figures are derived from the input: tokens(48, 6)
 * means 48,000 in, 6,000 out, 288,000 read from the cache and 12,000 written to it. What is in
 * more comes last and so wins over these.
 */
const tokens = (input: number, output: number, more: TaskUsage = {}): TaskUsage => ({
  input_tokens: input * 1000,
  output_tokens: output * 1000,
  cache_read_tokens: input * 6000,
  cache_write_tokens: input * 250,
  ...more,
})
const opus = (input: number, output: number) => tokens(input, output, { provider: 'claude', model: 'claude-opus-4-5' })
const codex = (input: number, output: number) => tokens(input, output, { provider: 'codex', model: 'gpt-5.1-codex' })
const house = (input: number, output: number) => tokens(input, output, { provider: 'larkfield', model: 'constructor' })
/**
 * Carries no token counts or model, just credits in millionths: 2.5 becomes 2,500,000.
 */
const credits = (count: number): TaskUsage => ({ provider: 'amp', credits_micros: count * 1_000_000 })

interface Past {
  /**
   * Hours between the end of the run and now, so a larger number is an older run.
   */
  ago: number
  /**
   * May be a fraction: 0.4 is a run of 24 seconds. The length also shapes the generated
   * transcript, since just runs of more than 10 minutes change a file and run the tests.
   */
  minutes: number
  agent: AgentKey
  /**
   * Whoever started the run; mira if left out.
   */
  by?: PersonKey
  /**
   * Becomes the trigger summary of the run, and the opening thought of a generated transcript.
   * Without it the summary is left out and a standard thought is used.
   */
  asked?: string
  /** Undefined if the agent's program reported no usage. */
  usage?: TaskUsage[]
  /**
   * Entries of the history without a status get these replaced by a generated transcript.
   */
  steps?: Step[]
  /**
   * Further fields of the task, applied last, so they override the usage, the branch name and the
   * canceller that are filled in otherwise. A status in here also keeps the run from getting a
   * generated transcript.
   */
  more?: Partial<AgentTask>
}

/** Three days of runs on one issue: models with and without prices, credits, failures and cancelled runs. */
const history: Past[] = [
  { ago: 69, minutes: 12, agent: 'atlas', asked: 'Find out who polls the queue', usage: [opus(48, 6)] },
  {
    ago: 67.5,
    minutes: 31,
    agent: 'atlas',
    asked: 'Write down the steps, so that each can be shipped alone',
    usage: [opus(92, 21)],
  },
  { ago: 66, minutes: 4, agent: 'fern', asked: 'Is the journal affected?', usage: [codex(30, 3)] },
  { ago: 50, minutes: 0.4, agent: 'atlas', more: { status: 'failed', failure_reason: 'runtime_offline' }, usage: [] },
  { ago: 49.6, minutes: 44, agent: 'atlas', more: { parent_task_id: 'again', attempt: 2 }, usage: [opus(120, 34)] },
  { ago: 47, minutes: 9, agent: 'pico', asked: 'Try it with 40 workers', usage: [house(22, 4)] },
  {
    ago: 46,
    minutes: 18,
    agent: 'atlas',
    usage: [opus(40, 9), tokens(60, 5, { provider: 'claude', model: 'claude-haiku-4-5' })],
  },
  { ago: 45, minutes: 3, agent: 'fern', by: 'tomas', asked: 'Read the trigger once more', usage: [credits(2.5)] },
  { ago: 44.2, minutes: 21, agent: 'atlas', usage: [opus(77, 12)] },
  { ago: 43, minutes: 7, agent: 'pico', more: { status: 'cancelled' }, usage: [house(9, 1)] },
  { ago: 27, minutes: 15, agent: 'atlas', asked: 'Listen on one connection per process', usage: [opus(61, 14)] },
  { ago: 26.2, minutes: 52, agent: 'atlas', usage: [opus(140, 41)] },
  { ago: 25, minutes: 6, agent: 'fern', usage: [codex(44, 7)] },
  {
    ago: 24.4,
    minutes: 2,
    agent: 'fern',
    more: { status: 'failed', failure_reason: 'agent_error.context_overflow' },
    usage: [codex(190, 1)],
  },
  { ago: 23.8, minutes: 11, agent: 'pico', usage: [] },
  {
    ago: 22.5,
    minutes: 28,
    agent: 'atlas',
    by: 'samuel',
    asked: 'Measure it against the old way',
    usage: [opus(88, 19)],
  },
  { ago: 21, minutes: 5, agent: 'pico', usage: [house(14, 2)] },
  { ago: 5.5, minutes: 13, agent: 'atlas', usage: [opus(52, 8)] },
  { ago: 5, minutes: 1, agent: 'atlas', more: { status: 'cancelled' }, usage: [] },
  {
    ago: 4.4,
    minutes: 36,
    agent: 'atlas',
    asked: 'Keep polling as a fallback, every 30 seconds',
    usage: [opus(110, 26)],
  },
  { ago: 3.2, minutes: 8, agent: 'fern', usage: [codex(38, 5)] },
  { ago: 2.6, minutes: 17, agent: 'atlas', usage: [opus(70, 16)] },
]

/** Draws a chart with decreasing bars, in Base64. */
function chart(): string {
  const [width, height] = [320, 160]
  // Four bytes for each pixel: red, green, blue and opacity, row after row from the top.
  const pixels = new Uint8Array(width * height * 4)
  for (let y = 0; y < height; y += 1)
    for (let x = 0; x < width; x += 1) {
      // Eight columns of 40 pixels, each with a gap of 11 and a bar of 29. Since y grows
      // downwards, a larger limit means a shorter bar: the first starts at row 21 and is 139 high,
      // the last starts at row 133 and is 27 high.
      const isBar = x % 40 > 10 && y > 20 + Math.floor(x / 40) * 16
      // The pixel index is multiplied by four to get the byte offset; the pixel at x 5 in row 1
      // starts at byte 1300.
      pixels.set(isBar ? [63, 107, 92, 255] : [246, 245, 241, 255], (y * width + x) * 4)
    }
  return encodePng({ width, height, pixels }).toString('base64')
}

/**
 * The id appears just in the text of the result, where it tells one edit from another.
 */
const edit = (file_path: string, old_string: string, new_string: string, id: string) =>
  used('Edit', { file_path, old_string, new_string }, `Changed ${file_path} (${id})`)

const migration = `-- Tells workers of new visits, so that nobody has to ask.
CREATE FUNCTION tell_dispatch() RETURNS trigger AS $$
BEGIN
  PERFORM pg_notify('dispatch', NEW.region_id::text);
  RETURN NEW;
END $$ LANGUAGE plpgsql;
`

/** A transcript with one step of each kind. The token in it is not a real one. */
const wholeTranscript = (): Step[] => [
  { type: 'thinking', content: 'The workers ask 80 times a second. A notification needs one open connection each.' },
  { type: 'text', content: 'The queue can stay as it is. I will add a trigger that tells workers of new visits, ' },
  { type: 'text', content: 'and keep the old question as a **fallback**.' },
  ...['api/visits.ts', 'dispatch/worker.ts', 'dispatch/regions.ts'].flatMap((path) =>
    used('Read', { file_path: path }, `Contents of ${path}`),
  ),
  { type: 'tool_use', tool: 'Bash', call_id: 'tests', input: { command: 'pnpm test dispatch', timeout: 120 } },
  { type: 'tool_use', tool: 'Grep', call_id: 'grep', input: { pattern: 'next_try_at', path: 'dispatch' } },
  { type: 'tool_result', tool: 'Grep', call_id: 'grep', output: 'dispatch/worker.ts:41\ndispatch/worker.ts:88' },
  {
    type: 'tool_result',
    tool: 'Bash',
    call_id: 'tests',
    output: Array.from({ length: 400 }, (_, line) => `✓ takes up visit ${line + 1} of its region`).join('\n'),
    output_truncated: true,
  },
  ...used('Write', { file_path: 'db/migrations/0412_tell_dispatch.sql', content: migration }, 'Written'),
  ...edit(
    'dispatch/worker.ts',
    `export async function run(pool: Pool) {
  for (;;) {
    await takeUp(pool)
    await sleep(500)
  }
}`,
    `export async function run(pool: Pool) {
  const news = await listen(pool, 'dispatch')
  for (;;) {
    await takeUp(pool)
    // Asked again now and then, in case a notification was lost.
    await Promise.race([news.next(), sleep(30_000)])
  }
}`,
    'worker',
  ),
  ...used(
    'apply_patch',
    {
      changes: [
        {
          path: 'dispatch/regions.ts',
          kind: 'update',
          diff: '--- a/dispatch/regions.ts\n+++ b/dispatch/regions.ts\n@@ -3,4 +3,5 @@ export interface Region {\n   id: string\n-  poll: number\n+  /** Told by the database. */\n+  channel: string\n   name: string\n',
        },
        { path: 'dispatch/poll.ts', kind: 'delete', content: 'export const POLL_MS = 500\n' },
        { path: 'docs/queue.md', kind: 'update', move_path: 'docs/dispatch-queue.md' },
      ],
    },
    'Applied',
  ),
  ...used(
    'Bash',
    { command: `DEPLOY_TOKEN=ghp_${'x4Kp'.repeat(9)} ./scripts/preview.sh` },
    `Signed in with ghp_${'x4Kp'.repeat(9)}\nPreview is ready`,
  ),
  ...used(
    'Screenshot',
    { path: 'preview.png' },
    JSON.stringify([{ type: 'image', source: { type: 'base64', media_type: 'image/png', data: chart() } }]),
  ),
  { type: 'tool_use', tool: 'Vault', call_id: 'vault', details_hidden: true },
  { type: 'tool_result', tool: 'Vault', call_id: 'vault', details_hidden: true },
  { type: 'error', content: 'The preview went away while it was being read.' },
  {
    type: 'text',
    content:
      'Workers now hear of new visits within 20 ms, and the database answers 3 questions a second instead of 80.',
  },
]

/** The transcript of an ordinary run. */
const ordinaryTranscript = ({ asked, minutes }: Past): Step[] => [
  { type: 'thinking', content: asked ?? 'The issue lists the steps. The next open one is mine.' },
  ...used(
    'Bash',
    { command: 'git log --oneline -3 -- dispatch' },
    '77b0d15 Count the questions\n31fe0a8 Name the regions',
  ),
  ...used('Read', { file_path: 'dispatch/worker.ts' }, 'export async function run(pool: Pool) {'),
  ...(minutes > 10
    ? [
        ...edit('dispatch/journal.ts', 'const kept = 100', `const kept = ${Math.round(minutes) * 20}`, 'journal'),
        ...used('Bash', { command: 'pnpm test dispatch' }, '48 tests passed'),
      ]
    : []),
  {
    type: 'text',
    content: minutes > 10 ? 'Changed and tested. The next step can build on it.' : 'Nothing has to change for this.',
  },
]

/**
 * Acts as mira to find the issues, while each run is added in the name of the person who started
 * it.
 */
export function addRunHistory(cast: Cast, now: Date): void {
  const call = cast.as('mira')
  const issue = findIssue(call, `${call.workspace.issue_prefix}-471`)
  // Turns hours ago into a timestamp: 1.5 is ninety minutes before now.
  const ended = (ago: number) => new Date(now.getTime() - ago * hour).toISOString()
  // Runs land on the main issue unless a second argument names another. An empty usage list is
  // still passed on, because an empty array counts as true; an undefined one leaves the field out.
  // Cancelled runs get mira as the canceller, and the entry's own extra fields are spread last so
  // that they win.
  const add = ({ ago, minutes, agent, by = 'mira', asked, usage, steps = [], more = {} }: Past, on = issue) =>
    addPastRun(
      cast.as(by),
      { agentId: cast.actor(agent).id, issue: on, source: 'assignment', ...(asked && { trigger_summary: asked }) },
      {
        ended: ended(ago),
        seconds: minutes * 60,
        steps,
        more: {
          ...(usage && { usage }),
          branch_name: `${agent}/lrk-471`,
          ...(more.status === 'cancelled' && { cancelled_by: { ...cast.actor('mira'), name: 'Mira Halvorsen' } }),
          ...more,
        },
      },
    )
  // Failed and cancelled runs keep an empty transcript. The second attempt 49.6 hours ago has
  // extra fields but no status, so it still gets a generated one; with its 44 minutes it includes
  // the edit, which sets kept to 880.
  for (const past of history) add(past.more?.status ? past : { ...past, steps: ordinaryTranscript(past) })
  // The newest run on this issue. In its transcript the Bash call with the id 'tests' starts
  // before the Grep call but its result comes after, so results have to be matched by call_id and
  // not by their order.
  add({
    ago: 1.5,
    minutes: 24,
    agent: 'atlas',
    asked: 'Have the database tell the workers of new visits',
    usage: [opus(96, 28)],
    steps: wholeTranscript(),
  })
  // A run on a second issue, which is why it is passed as the second argument below. Its steps are
  // written out here because it doesn't go through the loop over the history.
  const part = findIssue(call, `${call.workspace.issue_prefix}-461`)
  add(
    {
      ago: 20,
      minutes: 19,
      agent: 'atlas',
      asked: 'Pull the cable and see what happens',
      usage: [opus(54, 11)],
      steps: [
        ...used('Bash', { command: 'pnpm queue --drop-connection' }, 'Connected again after 1.2 s'),
        { type: 'text', content: 'The worker connects again by itself, and loses no visit.' },
      ],
    },
    part,
  )
}
