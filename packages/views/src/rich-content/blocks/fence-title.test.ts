/*
 * Checks that a title written into the text after a fence's language leaves the other parts alone
 * and can be read back.
 */
import { expect, it } from 'vitest'
import { parseFenceTitle, withFenceTitle } from './fence-title.ts'

it.each([
  { meta: 'width=3 title="Old" open', title: 'New', written: 'width=3 title="New" open' },
  { meta: 'title="Old" open', title: '', written: 'open' },
  { meta: 'title="Old"', title: ' ', written: null },
  { meta: null, title: 'a `b`\n c', written: 'title="a b c"' },
  { meta: 'subtitle="x"', title: 'New', written: 'subtitle="x" title="New"' },
  { meta: 'open', title: '', written: 'open' },
  { meta: null, title: 'the "best" one', written: `title='the "best" one'` },
  { meta: null, title: `it's "best" \\ $&`, written: String.raw`title="it's \"best\" \\ $&"` },
])('writes the title $title into $meta', ({ meta, title, written }) => {
  expect(withFenceTitle(meta, title)).toBe(written)
  // Cleans the title in the same way as the writer, so "a `b`" with a line break and "c" is
  // expected back as "a b c".
  const clean = title.replaceAll('`', '').replaceAll(/\s+/g, ' ').trim()
  // A title that is empty after cleaning is read back as undefined.
  expect(parseFenceTitle(written)).toBe(clean || undefined)
})
