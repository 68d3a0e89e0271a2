/*
 * Checks the logic of HTML blocks with plain values, without rendering one: the limits on messages
 * from a frame, the rules for a height that keeps growing or jumping, and the order of the parts
 * in a built document. The height cases pass their reports one after another through the state
 * function, so the order of the reports matters.
 */
import { expect, it } from 'vitest'
import { readHtmlBlockMessage } from './html-block-bridge.ts'
import { buildHtmlBlockDocument, NO_HTML_BLOCK_THEME } from './html-block-document.ts'
import { INITIAL_HTML_BLOCK_HEIGHT, nextHtmlBlockHeight } from './html-block-height.ts'

it.each([
  [
    { type: 'height', height: 250.2 },
    { type: 'height', height: 251 },
  ],
  [
    { type: 'height', height: -3 },
    { type: 'height', height: 0 },
  ],
  [
    { type: 'height', height: 1e9 },
    { type: 'height', height: 20_000 },
  ],
  [{ type: 'height', height: Number.NaN }, undefined],
  [{ type: 'height', height: '250' }, undefined],
  [
    { type: 'error', message: 'x'.repeat(5000), line: 12.7 },
    { type: 'error', message: 'x'.repeat(2000), line: 12 },
  ],
  [
    { type: 'error', message: {}, line: -1 },
    { type: 'error', message: '', line: 0 },
  ],
  [{ type: 'other' }, undefined],
])('reads %o from a frame', (message, read) => {
  expect(readHtmlBlockMessage({ __quorvelHtmlBlock: 1, ...message })).toEqual(read)
  // The marker is compared strictly, so the string '1' is rejected even if the rest of the message
  // is valid.
  expect(readHtmlBlockMessage({ __quorvelHtmlBlock: '1', ...message })).toBeUndefined()
})

// In the endless case, 100 sets the height, and the seven increases of 40 up to 380 bring the
// streak to 7. The report of 420 would make it 8, so the state freezes at 380. In the jumping
// case, the first drop has no growth before it and isn't counted. The eleventh counted drop
// exceeds the limit of 10 turns, so 470 stays.
it.each([
  { reports: [100, 140, 90], height: 90, frozen: false, what: 'follows a page' },
  { reports: [100, 110, 150, 155, 300, 320, 500, 510, 900], height: 900, frozen: false, what: 'lets one grow' },
  {
    reports: Array.from({ length: 40 }, (_, step) => 100 + step * 40),
    height: 380,
    frozen: true,
    what: 'stops one that grows for ever',
  },
  {
    reports: Array.from({ length: 40 }, (_, step) => (step % 2 ? 40 : 470)),
    height: 470,
    frozen: false,
    what: 'keeps the largest height of one that jumps',
  },
])('$what', ({ reports, height, frozen }) => {
  // The function isn't passed to reduce directly, because the index would then arrive as isInUse
  // and reset the count of turns.
  const last = reports.reduce((state, reported) => nextHtmlBlockHeight(state, reported), INITIAL_HTML_BLOCK_HEIGHT)
  expect([last.height, last.frozen]).toEqual([height, frozen])
})

it('puts the theme and its script before the author, but after the doctype', () => {
  const dark = { declarations: '--brand:rgb(1, 2, 3)', colorScheme: 'dark' } as const
  const html = '<p style="color:var(--brand)">a</p>'
  const built = buildHtmlBlockDocument(`\n<!doctype html>${html}`, dark)
  expect(built).toMatch(/^\n<!doctype html><style>:root\{--brand:rgb\(1, 2, 3\);color-scheme:dark\}<\/style><script>/)
  expect(built).toContain(`</script>${html}<script>`)
  // Without declarations and a colour scheme, both parts are filtered out, so the rule is empty
  // and has no stray semicolon.
  expect(buildHtmlBlockDocument('<p>a</p>', NO_HTML_BLOCK_THEME)).toMatch(/^<style>:root\{\}<\/style><script>/)
})
