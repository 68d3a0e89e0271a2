/*
 * Checks the path from patch input to displayed lines: diffing two texts, collapsing unchanged
 * lines, parsing a unified diff, and reading and summarizing the files of a patch call. Diffs are
 * compared as strings with a sign in front, which keeps the expected lines readable.
 */
import { describe, expect, it } from 'vitest'
import { collapseDiffContext, diffTraceLines, type DiffLine } from './diff-trace-lines.ts'
import { parseUnifiedDiff, readPatchChanges, readPatchSummary } from './read-patch.ts'

const signs = { add: '+', remove: '-', context: ' ', gap: '@' }
const written = (lines: DiffLine[]) => lines.map(({ kind, text, hidden = '' }) => signs[kind] + text + hidden)
const same = (count: number) => Array.from({ length: count }, (_, index) => `${index}`)

describe('a diff of two texts', () => {
  it.each([
    { before: 'abc', after: 'axc', diff: [' a', '-b', '+x', ' c'] },
    { before: 'ab', after: 'xyz', diff: ['-a', '-b', '+x', '+y', '+z'] },
    { before: 'a', after: 'a', diff: [' a'] },
    { before: 'ab', after: 'ab', diff: ['@2'] },
  ])('from $before to $after', ({ before, after, diff }) =>
    expect(written(collapseDiffContext(diffTraceLines(before.split(''), after.split(''))))).toEqual(diff),
  )

  it('collapses unchanged lines that are far from any change', () => {
    const collapsed = (unchanged: number) => {
      const middle = same(unchanged)
      return written(collapseDiffContext(diffTraceLines(['a', ...middle, 'b'], ['x', ...middle, 'y']), 2))
    }
    // With two context lines on either side, five unchanged lines would hide just one, so all nine
    // lines stay. Six hide two.
    expect(collapsed(5)).toHaveLength(9)
    expect(collapsed(6)).toEqual(['-a', '+x', ' 0', ' 1', '@2', ' 4', ' 5', '-b', '+y'])
    // Unchanged lines at the start or end need context only on the side of the change, so 8 of 9
    // are hidden.
    const atEnds = [...same(9), 'a', ...same(9)]
    expect(written(collapseDiffContext(diffTraceLines(atEnds, atEnds.with(9, 'b')), 1))).toEqual([
      '@8',
      ' 8',
      '-a',
      '+b',
      ' 0',
      '@8',
    ])
  })
})

// File headers are dropped only before the first "@@". Inside the hunk, "--- a comment" is a
// removed line with the text "-- a comment".
it('reads a unified diff', () => {
  const diff = [
    'diff --git a/x b/x',
    'index 1..2 100644',
    '--- a/x',
    '+++ b/x',
    '@@ -1,3 +1,2 @@',
    ' same',
    '--- a comment',
    '-old',
    '+new',
    String.raw`\ No newline at end of file`,
    '',
  ].join('\n')
  expect(written(parseUnifiedDiff(diff))).toEqual(['@@@ -1,3 +1,2 @@', ' same', '--- a comment', '-old', '+new'])
})

describe('a patch of several files', () => {
  const bodyOf = (change: object) => readPatchChanges({ changes: [{ path: 'a', ...change }] })?.[0]?.body
  // A non-empty `diff` wins over `content`. Deleted content becomes removed lines, and its final
  // line break adds no third line.
  it.each([
    { change: { kind: 'delete', content: 'x\ny\n' }, body: { kind: 'diff', lines: [{ text: 'x' }, { text: 'y' }] } },
    { change: { kind: 'add', content: 'x\ny' }, body: { kind: 'file', text: 'x\ny', lineCount: 2 } },
    { change: { kind: 'delete', diff: '-x', content: 'y' }, body: { kind: 'diff', lines: [{ kind: 'remove' }] } },
    { change: {}, body: { kind: 'none' } },
  ])('reads $change', ({ change, body }) => expect(bodyOf(change)).toMatchObject(body))

  // Entries without a usable path are skipped, and a list with none left counts as no patch.
  it.each([{ changes: {} }, { changes: [{ diff: '+x' }, 'x', null, { path: '' }] }, {}])('is not %j', (input) => {
    expect(readPatchChanges(input)).toBeUndefined()
    expect(readPatchSummary(input)).toBe('')
  })

  it('is summed up by its first file', () => {
    const changes = ['src/pages/home/index.ts', 'b', 'c'].map((path) => ({ path }))
    expect(readPatchSummary({ changes })).toBe('…/home/index.ts +2 more')
    // The label function gets the shortened path and the number of further files, 2 of 3 here.
    expect(readPatchSummary({ changes }, { morePaths: (path, extra) => `${path} & ${extra}` })).toBe(
      '…/home/index.ts & 2',
    )
  })
})
