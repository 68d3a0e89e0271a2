/*
 * Checks which text is left of Markdown, where it is cut, and that malformed input stays fast.
 */
import { expect, it } from 'vitest'
import { descriptionPreview } from './description-preview.ts'

// In the row with brackets, the file disappears with its nested parentheses. The rest stays as
// written: `[a]` has no target, `[](b)` no name, and `[c](d` no end.
it.each([
  ['nothing', '', ''],
  ['escaped stars, a link and a picture', '\\*now\\* [the log](https://a.b/c_(d)) ![x](y)', 'now the log'],
  ['headings, quotes and lists on one line', '# Why\n\n> It\n> fails\n- often', 'Why It fails - often'],
  ['marks inside words', 'sync_queue and `visit:notes`', 'syncqueue and visit:notes'],
  ['a code block with its language', '```ts\nlet a = 1\n```', 'ts let a = 1'],
  ['files, and brackets that lead nowhere', '!file[log.txt](f(1).txt)[a] [](b) [c](d', '[a] [](b) [c](d'],
  ['a bracket within a link', '[[draft] notes](u) [[a](v)', '[[draft] notes](u) [a'],
  ['what messaging channels leave behind', 'Seen <!-- channel-media id=1 --> today', 'Seen today'],
])('shows %s', (_what, markdown, shown) => expect(descriptionPreview(markdown)).toBe(shown))

it('cuts at 300 signs, and never through one', () => {
  expect(descriptionPreview('a'.repeat(300))).toBe('a'.repeat(300))
  expect(descriptionPreview('a'.repeat(301))).toBe(`${'a'.repeat(299)}…`)
  // The fox takes two code units, at 298 and 299. Keeping 299 units would split it, so the cut
  // moves back to 298.
  expect(descriptionPreview(`${'a'.repeat(298)}🦊bc`)).toBe(`${'a'.repeat(298)}…`)
})

it('is not held up by thousands of open brackets', () => {
  const begun = performance.now()
  for (const mess of ['![', '[a](', '!file[x]((y)', '[[[]']) descriptionPreview(mess.repeat(50_000))
  expect(performance.now() - begun).toBeLessThan(1000)
})
