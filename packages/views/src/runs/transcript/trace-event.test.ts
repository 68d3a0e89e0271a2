/*
 * Checks the functions that turn a transcript event into text or structured details: label,
 * one-line summary, copied text, detail view, pictures and issue ids. Most cases build a small
 * event with `event`, pass it or its input to one function and compare the result. No state passes
 * between the tests, which share only the builder and a long string sized to the clipping limits.
 */
import { describe, expect, it } from 'vitest'
import type { TranscriptItem } from './build-timeline.ts'
import { readImageResult, traceEventDetail } from './trace-event-detail.ts'
import {
  traceEventCopyText,
  traceEventLabel,
  traceEventSummary,
  traceToolArgSummary,
  unwrapToolOutput,
} from './trace-event-text.ts'
import { collectTraceIssueIds, replaceTraceIssueIds } from './trace-issue-labels.ts'

const event = (type: string, more: Partial<TranscriptItem> = {}): TranscriptItem => ({ seq: 1, type, ...more })
/**
 * Longer than the 120 characters of an argument and exactly the 200 of a summary, so a single
 * extra character gets a summary clipped.
 */
const long = 'x'.repeat(200)

// "constructor" exists on every object's prototype, so without the own-key check its label would
// be a function instead of the type.
it.each([
  [event('tool_use', { tool: 'exec_command' }), 'exec_command'],
  [event('tool_use', { tool: '' }), 'Tool'],
  [event('tool_result'), 'Result'],
  [event('text'), 'Agent'],
  [event('constructor'), 'constructor'],
  [event(''), 'Event'],
])('labels %j as %s', (item, label) => expect(traceEventLabel(item)).toBe(label))

describe('the summary of a call', () => {
  // The order of the arguments decides: `query` beats `file_path`, and an empty `command` falls
  // through to `cmd`. A shell wrapper stays if more follows its closing quote. A command of 200
  // characters becomes 119 plus "…", while an unknown argument of that length is skipped, not
  // clipped.
  it.each([
    [{ file_path: 'a.ts', query: 'where' }, 'where'],
    [{ file_path: '/home/ann/app/src/a.ts' }, '…/src/a.ts'],
    [{ command: '', cmd: `/bin/bash -lc 'echo '\\''hi'\\'''` }, "echo 'hi'"],
    [{ command: 'bash -lc "npm test" && echo "done"' }, 'bash -lc "npm test" && echo "done"'],
    [{ command: 'sh -c "echo \\"hi\\""' }, 'echo "hi"'],
    [{ command: 'cat <<END\n  text\nEND' }, 'cat <<END text END'],
    [{ command: long }, `${'x'.repeat(119)}…`],
    [{ count: 3, other: long }, ''],
    [{ count: 3, other: 'short' }, 'short'],
    [undefined, ''],
  ])('%j is %s', (input, summary) => expect(traceToolArgSummary(input)).toBe(summary))
})

it('sums up results and prose on one line', () => {
  expect(traceEventSummary(event('tool_result', { output: 'a\n\n  b\n' }))).toBe('a b')
  // Prose is not clipped: all 400 characters remain, and only the blank first line and the later
  // lines go.
  expect(traceEventSummary(event('text', { content: `\n${long}${long}\nmore` }))).toBe(long + long)
  expect(traceEventSummary(event('thinking', { content: `${long}x` }))).toHaveLength(200)
})

// An object with `output` but no `metadata` may be a file's own content, so it stays whole. The
// cut list looks like a result but fails to parse, and comes back as it is.
it.each([
  ['[{"type":"text","text":"a"},{"type":"text","text":"b"}]', 'a\nb'],
  ['{"output":"a\\nb","metadata":{"exit_code":0}}', 'a\nb'],
  ['{"output":"the file\'s own"}', '{"output":"the file\'s own"}'],
  ['[{"type":"text","text":"cut', '[{"type":"text","text":"cut'],
])('unwraps %s', (output, text) => expect(unwrapToolOutput(output)).toBe(text))

it('copies the whole event with its time', () => {
  const created_at = '2025-01-31T09:05:09+01:00'
  // The time is converted to UTC, so 09:05 at +01:00 becomes 08:05. An unreadable time drops the
  // prefix instead of throwing.
  expect(traceEventCopyText(event('tool_use', { tool: 'Read', created_at }))).toBe('[2025-01-31T08:05:09.000Z] [Read]')
  expect(traceEventCopyText(event('tool_use', { tool: 'Read', created_at: 'soon' }))).toBe('[Read]')
  expect(traceEventCopyText(event('tool_use', { input: { prompt: long } }))).toBe(`[Tool] {\n  "prompt": "${long}"\n}`)
  expect(traceEventCopyText(event('error', { content: 'a\nb' }))).toBe('[Error] a\nb')
})

// A final line break does not count as a line, so 'x\ny\n' has two. `params` holds what is left of
// the input without the command.
it.each([
  { input: { file_path: 'a', old_string: 'x', new_string: 'y' }, detail: { kind: 'diff', path: 'a' } },
  { input: { path: 'a', content: 'x\ny\n' }, detail: { kind: 'file', path: 'a', lineCount: 2 } },
  { input: { file_path: 'a', changes: [{ path: 'b' }], truncated: true }, detail: { kind: 'patch', truncated: true } },
  { input: { cmd: 'ls', timeout: 5 }, detail: { kind: 'command', command: 'ls', params: '{\n  "timeout": 5\n}' } },
  { input: { command: 'ls' }, detail: { kind: 'command', command: 'ls' } },
  { input: { url: 'x' }, detail: { kind: 'text', text: '{\n  "url": "x"\n}' } },
  { input: undefined, detail: { kind: 'text', text: '' } },
])('shows a call with $input as $detail.kind', ({ input, detail }) =>
  expect(traceEventDetail(event('tool_use', { input }))).toMatchObject(detail),
)

it('recognises pictures by the start of the output', () => {
  const block = { type: 'image', source: { type: 'base64', media_type: 'image/jpeg', data: 'AAAA' } }
  const read = (value: unknown) => readImageResult(JSON.stringify(value))
  expect(read([{ type: 'text', text: 'Here' }, block])).toEqual({ mediaType: 'image/jpeg', base64: 'AAAA' })
  expect(read({ ...block, source: { type: 'base64', data: 'AAAA' } })?.mediaType).toBe('image/png')
  // The 200 characters of text push the picture too far from the start to be noticed.
  expect(read([{ type: 'text', text: long }, block])).toBeUndefined()
  expect(readImageResult('"image" and "base64"')).toBeUndefined()
})

it('shows issues by identifier', () => {
  const [a, b] = ['0a1b2c3d-0000-4000-8000-00000000000a', '0a1b2c3d-0000-4000-8000-00000000000b']
  const commands = [
    `quorvel issue get ${b} && QUORVEL issue comment list "${b.toUpperCase()}"`,
    `quorvel issue get ${a}-x; quorvel project get ${a}`,
  ].map((command) => event('tool_use', { input: { command } }))
  // Only `b` counts: its two spellings merge into one in lower case, `a` is followed by "-x" or
  // belongs to a project command, and "ABC-1" is no UUID.
  expect(collectTraceIssueIds('ABC-1', commands)).toEqual([b])
  expect(collectTraceIssueIds(a.toUpperCase(), [event('tool_use', { input: { issue_id: a } })])).toEqual([a])

  const labels = new Map([[a, 'ABC-1']])
  // `b` has no label, and the last id is joined to "x-", so both stay.
  expect(replaceTraceIssueIds(`${a.toUpperCase()}, ${b}, x-${a}`, labels)).toBe(`ABC-1, ${b}, x-${a}`)
})
