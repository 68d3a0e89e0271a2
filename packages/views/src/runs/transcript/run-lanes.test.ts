import { expect, it } from 'vitest'
import { formatLaneTotal } from '../activity/elapsed-time.ts'
import { buildSteps } from './build-steps.ts'
import type { TranscriptItem } from './build-timeline.ts'
import { buildLanes, formatTick, mergeIntervals, stepAtOffset, timelineTicks, toolKindTotals } from './run-lanes.ts'
import { buildRunOutcome } from './run-outcome.ts'

const at = (seconds: number) => new Date(Date.UTC(2026, 0, 1) + seconds * 1000).toISOString()

let seq = 0
const message = (type: string, seconds: number, fields: Partial<TranscriptItem> = {}): TranscriptItem => ({
  seq: (seq += 1),
  type,
  created_at: at(seconds),
  ...fields,
})
const call = (input: Record<string, unknown>, from: number, to?: number) => {
  const callId = `call ${(seq += 1)}`
  const asked = message('tool_use', from, { callId, input })
  return to === undefined ? [asked] : [asked, message('tool_result', to, { callId, output: 'ok' })]
}

it('fills the axis with the time of tools and of the model between them', () => {
  const steps = buildSteps([
    message('thinking', 1),
    ...call({ command: 'ls' }, 2, 6),
    ...call({ command: 'pwd' }, 4, 8),
    message('text', 9),
    message('error', 9.5),
    ...call({ path: 'a' }, 10, 11),
    message('text', 12),
    ...call({ path: 'b' }, 13),
  ])
  const lanes = buildLanes(steps, at(0), at(20))!
  expect(lanes.tool.map(({ startMs, durationMs }) => [startMs, durationMs])).toEqual([
    [2000, 6000],
    [10_000, 1000],
  ])
  expect(lanes.model.map(({ kind, startMs }) => [kind, startMs])).toEqual([
    ['think', 0],
    ['error', 8000],
    ['report', 11_000],
  ])
  expect(lanes.modelMs + lanes.toolMs).toBe(lanes.totalMs)
  expect(lanes.totalMs).toBe(20_000)
  expect(toolKindTotals(steps)).toEqual({ command: 8000, write: 0, read: 1000, other: 0 })
  expect(stepAtOffset(steps, lanes, 10_000)?.seq).toBe(steps[5]!.seq)
})

it.each([
  { when: 'nothing has a time', items: [{ seq: 1, type: 'text' }] },
  { when: 'all happened at one moment', items: [message('text', 3), message('error', 3)] },
])('has no lanes when $when', ({ items }) => expect(buildLanes(buildSteps(items))).toBeUndefined())

it('joins intervals that touch', () =>
  expect(
    mergeIntervals([
      { start: 5, end: 6 },
      { start: 0, end: 3 },
      { start: 3, end: 4 },
      { start: 1, end: 2 },
    ]),
  ).toEqual([
    { start: 0, end: 4 },
    { start: 5, end: 6 },
  ]))

it.each([
  [6500, [0, 6500]],
  [95_000, [0, 30_000, 60_000, 95_000]],
  [28 * 60_000, [0, 5, 10, 15, 20, 25, 28].map((minutes) => minutes * 60_000)],
  [0, []],
  [NaN, []],
])('places the ticks of %i ms', (total, ticks) => expect(timelineTicks(total)).toEqual(ticks))

it.each([
  [0, '0s', '0s'],
  [59_500, '1m', '1m 00s'],
  [90_000, '1m 30s', '1m 30s'],
  [65_000, '1m 5s', '1m 05s'],
  [3_661_000, '1h 1m', '1h 01m'],
])('words %i ms on the axis and beside a lane', (ms, tick, total) =>
  expect([formatTick(ms), formatLaneTotal(ms)]).toEqual([tick, total]),
)

it('sums up what a run has produced', () => {
  const edit = { file_path: 'src/a.ts', old_string: 'one\ntwo', new_string: 'one\n2\n3' }
  const patch = {
    changes: [
      { path: 'gone.md', kind: 'delete', content: 'x\ny\n' },
      { path: 'cut.md', kind: 'update', truncated: true },
    ],
  }
  const steps = buildSteps([
    ...call(edit, 0, 1),
    ...call({ command: 'npm test' }, 1, 2),
    ...call(edit, 2),
    ...call({ path: 'src/b.ts', content: 'new\n' }, 3, 4),
    ...call(patch, 4, 5),
    message('tool_result', 5, { output: 'of no call' }),
  ])
  expect(buildRunOutcome(steps)).toEqual({
    paths: ['src/a.ts', 'src/b.ts', 'gone.md', 'cut.md'],
    addedLines: 5,
    removedLines: 4,
    commandCount: 1,
  })
  expect(buildRunOutcome(buildSteps(call({ query: 'x' }, 0, 1)))).toBeUndefined()
})
