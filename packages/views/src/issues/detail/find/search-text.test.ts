/*
 * Checks which text the page search gets from Markdown: the words a reader sees, without marks,
 * link targets or image descriptions.
 */
import { expect, it } from 'vitest'
import { toSearchText } from './search-text.ts'

/** The text blocks in order. A match can't span two of them. */
const parts = (markdown: string) =>
  toSearchText(markdown)
    .split('\n')
    .map((part) => part.trim())
    .filter(Boolean)

// Blocks are trimmed and empty ones dropped, so the cases don't fix the exact whitespace. In the
// code block, the backticks stay as text because only tildes close a fence opened with tildes. The
// table's delimiter row yields nothing, which leaves its four cells.
it.each([
  {
    what: 'emphasis',
    markdown: 'one **two** _three_ f*ou*r snake_case_name',
    found: ['one', 'two', 'three', 'f*ou*r snake_case_name'],
  },
  {
    what: 'a link, an image and a file',
    markdown: 'See [the log](https://a.b/(c)) ![alt](x.png) !file[sync.log](/f)',
    found: ['See', 'the log', 'sync.log'],
  },
  { what: 'escaped marks', markdown: String.raw`\*not emphasis\* &amp; \[this\]`, found: ['*not emphasis* & [this]'] },
  { what: 'code', markdown: 'Run `__init__ \\\\*` now', found: ['Run', '__init__ \\\\*', 'now'] },
  { what: 'a code block', markdown: '~~~ts\n**a** | b\n```\n~~~\nend', found: ['**a** | b', '```', 'end'] },
  { what: 'a table', markdown: '| a | b |\n| :-- | --- |\n| c | d |', found: ['a', 'b', 'c', 'd'] },
  { what: 'block marks', markdown: '## Head\r\n> - [x] done\n1. first\n***\n# ', found: ['Head', 'done', 'first'] },
])('reads $what as it is shown', ({ markdown, found }) => expect(parts(markdown)).toEqual(found))
