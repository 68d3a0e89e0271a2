/*
 * Gives issue 471 something to show beside its text. Agents deliver reports and charts in
 * comments, then environments and app calls are attached to the latest task that ran on a machine,
 * and finally the metadata and the workspace's repositories are extended. Most steps run with the
 * store's clock set back by a number of milliseconds. The issue needs such a task beforehand, or
 * the function throws halfway.
 */
import { insertFile } from '../../files/files.ts'
import { encodePng } from '../../files/png.ts'
import type { Call } from '../../engine/call.ts'
import { workspaces } from '../../engine/people.ts'
import { change } from '../../engine/write.ts'
import { leaveEnvironment } from '../../families/environments.ts'
import { runtimes } from '../../families/runtimes.ts'
import { createComment } from '../../issues/edit-comments.ts'
import { findIssue, issues } from '../../issues/issue.ts'
import { recordAppCalls } from '../../runs/app-calls.ts'
import type { Cast } from './cast.ts'
import type { AgentKey } from './people.ts'

const minute = 60_000
const hour = 60 * minute

/** Draws a bar chart of the load per hour: polling in dark, notifications in light. */
function drawLoad(polling: number): Buffer {
  // 24 bars of 40 pixels fill the width of 960 exactly. Each is 28 pixels wide, with 6 left free
  // on either side.
  const [width, height, bars] = [960, 600, 24]
  // Four bytes per pixel, all 255, make an opaque white background.
  const pixels = new Uint8Array(width * height * 4).fill(255)
  for (let bar = 0; bar < bars; bar++) {
    // A base of 0.2 with peaks at bars 8 and 17, of about 0.7 and 0.5. As y counts downwards, bar
    // 8 starts at y = 222 of 600; with `polling` 0.3 its dark part starts at y = 487. The load
    // must stay below 1.1, or y would become negative and `set` would throw.
    const load = 0.2 + 0.5 * Math.exp(-((bar - 8) ** 2) / 10) + 0.3 * Math.exp(-((bar - 17) ** 2) / 12)
    for (let x = bar * 40 + 6; x < bar * 40 + 34; x++)
      for (let y = Math.round(height * (1 - load * 0.9)); y < height - 20; y++)
        pixels.set(
          y > height * (1 - load * 0.9 * polling) ? [52, 78, 140, 255] : [168, 196, 232, 255],
          (y * width + x) * 4,
        )
  }
  return encodePng({ width, height, pixels })
}

/**
 * Version 1 gives 31 and 68 queries, version 3 gives 13 and 24. From version 5 on, the numbers
 * would be negative.
 */
const report = (version: number) =>
  `# Load after the change\n\nMeasured with ${version * 20} workers.\n\n| workers | queries a second |\n| --- | --- |\n| 20 | ${40 - version * 9} |\n| 40 | ${90 - version * 22} |\n`

/** Fills the sidebar of an issue: files in several versions, running environments, and the apps that were used. */
export function fillSidebar(cast: Cast, now: Date): void {
  const call = cast.as('mira')
  const { store, workspace } = call
  const issue = findIssue(call, `${workspace.issue_prefix}-471`)
  const at = <Result>(ago: number, happens: () => Result) =>
    store.during({ now: () => new Date(now.getTime() - ago).toISOString() }, happens)

  // Reusing a file name, as "load-report.md" does three times, inserts another file each time and
  // leaves the earlier ones in place.
  const deliver = (by: AgentKey, ago: number, content: string, files: Record<string, string | Buffer>) =>
    at(ago, () => {
      const as: Call = cast.as(by)
      // The files are inserted first because the comment refers to them by id.
      const attachment_ids = Object.entries(files).map(([filename, bytes]) => {
        const contentType = filename.endsWith('.png') ? 'image/png' : 'text/markdown'
        const file = { filename, contentType, bytes: Buffer.from(bytes), workspaceId: workspace.id }
        return insertFile(store, { ...file, ownerId: as.actor.id }).id
      })
      createComment(as, issue.id, { content, attachment_ids })
    })
  deliver('atlas', 30 * hour, 'The first measurement, before the listener.', {
    'load-report.md': report(1),
    'load.png': drawLoad(0.9),
  })
  deliver('atlas', 22 * hour, 'Measured again with one connection per process.', { 'load-report.md': report(2) })
  // The "two thirds" match the charts, whose polling share falls from 0.9 to 0.3. Change the text
  // and the numbers together.
  deliver('atlas', 3 * hour, 'And with the trigger: the load is down by two thirds.', {
    'load-report.md': report(3),
    'load.png': drawLoad(0.3),
  })

  // The latest task that has a runtime. Its id and agent are used for all environments and app
  // calls below.
  const run = store.db.get<{ id: string; agent_id: string; runtime_id: string }>(
    'SELECT id, agent_id, runtime_id FROM tasks WHERE issue_id = ? AND runtime_id IS NOT NULL ORDER BY created_at DESC LIMIT 1',
    [issue.id],
  )
  if (!run) throw new Error('Nobody has worked on this issue')
  // Pretends that the task ran on another machine. `gatherCast` stores the machine's key as
  // `daemon_id`; a key that isn't found gives an empty runtime id.
  const onMachine = (daemonId: string) => ({
    ...run,
    runtime_id:
      runtimes.list(store, { workspaceId: workspace.id }).find(({ daemon_id }) => daemon_id === daemonId)?.id ?? '',
  })
  at(40 * minute, () => leaveEnvironment(call, issue.id, onMachine('mac')))
  at(3 * hour, () => {
    // Counted from `now`, not from the clock that is set back here, so the link is still valid for
    // 45 minutes.
    const expires_at = new Date(now.getTime() + 45 * minute).toISOString()
    leaveEnvironment(call, issue.id, onMachine('linux'), { name: 'sync', url: 'http://localhost:4000/', expires_at })
    leaveEnvironment(call, issue.id, onMachine('linux'), {
      name: 'node',
      source: 'detected',
      url: 'http://localhost:9229/',
    })
  })
  // Started five hours ago and ended four hours ago, so it ran for one hour.
  at(5 * hour, () =>
    leaveEnvironment(call, issue.id, onMachine('shelf'), {
      name: 'tiles',
      url: '',
      state: 'exited',
      ended_at: new Date(now.getTime() - 4 * hour).toISOString(),
      exit_code: 137,
      excerpt:
        'GET   /tiles/12/2104 200 in 31 ms\nWARN  heap is at 96 %\nERROR out of memory\n    at allocate (tiles/cache.ts:88)\n',
    }),
  )

  at(2 * hour, () => {
    recordAppCalls(call, issue.id, run.id, run.agent_id)
    recordAppCalls(call, issue.id, run.id, run.agent_id, 'personal')
  })
  // `fields` receives the present record, so the metadata it already has is kept. The load test
  // repeats version 3 of the report: 60 workers and 13 queries.
  change(call, issues, issue.id, {
    fields: ({ metadata }) => ({
      metadata: {
        ...metadata,
        load_test: { workers: 60, queries_per_second: 13 },
        deploy_preview: 'https://preview.larkfield.example/471',
        reviewed_migrations: ['0041_notify', '0042_drop_poll'],
      },
    }),
  })
  change(call, workspaces, workspace.id, {
    fields: ({ repos = [] }) => ({ repos: [...repos, { url: 'https://code.larkfield.example/larkfield/app' }] }),
  })
}
