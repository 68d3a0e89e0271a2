/*
 * Tests the path from a text to its files: references are extracted from Markdown and HTML, their
 * URLs are compared with those of stored files, and the results decide which files are listed
 * separately and in which order the viewer steps through them. A last table covers links to
 * workspace pages. The functions are called directly with literal input, without rendering or a
 * server.
 */
import type { FileAttachment } from '@quorvel/core/types/comment.ts'
import { expect, it } from 'vitest'
import { parseWorkspaceEntityLink } from '../../navigation/workspace-entity-link.ts'
import { collectAttachmentSequence } from './attachment-sequence.ts'
import { matchesAttachmentURL } from './attachment-url.ts'
import { extractInlineRefs, readTagAttributes } from './inline-refs.ts'
import { selectStandaloneAttachments } from './standalone-attachments.ts'

/**
 * Name and URL derive from the id, so two files count as copies of each other only if a test
 * overrides the name.
 */
const file = (id: string, more: Partial<FileAttachment> = {}): FileAttachment => ({
  id,
  filename: `${id}.png`,
  content_type: 'image/png',
  size_bytes: 10,
  url: `/uploads/${id}.png`,
  ...more,
})

/**
 * The bracket in the name is escaped, so the name must be read as `a]b.pdf` and not end at the
 * first `]`.
 */
const card = '!file[a\\]b.pdf](https://files.example/a.pdf)'

// Each expected entry is `url|filename`. A URL with a space needs angle brackets and is then
// encoded, the first of two definitions of `[x]` wins, and code yields nothing. In a tag, the
// first `src` counts, and a tag that never closes is ignored.
it.each([
  { text: 'only [a link](/uploads/a.png)', refs: [] },
  { text: 'a ![b *c*](d e.png) x', refs: [] },
  { text: 'a ![b *c*](<d e.png>) x', refs: ['d%20e.png|b c'] },
  { text: '> - one\n>   two ![b](c.png)\n\n# ![d](e.png)', refs: ['c.png|b', 'e.png|d'] },
  { text: '![a][x]\n\n[x]: one.png\n[x]: two.png\n\n![b][none]', refs: ['one.png|a'] },
  { text: '```\n![a](b.png)\n```\n\n    ![a](b.png)\n\n`![a](b.png)`', refs: [] },
  { text: `before\n\n${card}\n\n![a](b.png)`, refs: ['https://files.example/a.pdf|a]b.pdf', 'b.png|a'] },
  { text: `~~~\n${card}\n~~~\n\n\`\`a\n${card}\n\`\` b`, refs: [] },
  { text: `<p>\n<IMG SRC='a b.png' ALT="x &amp; y" src=c>\n</p>`, refs: ['a b.png|x & y'] },
  { text: 'a <img src="b.png"> <img src="c.png', refs: ['b.png|'] },
])('finds $refs in $text', ({ text, refs }) => {
  const found = extractInlineRefs(text)
  expect(found.map(({ url, filename }) => `${url}|${filename}`)).toEqual(refs)
  // The index must point at the start of the reference in the source, even inside a quote or
  // heading.
  for (const { index } of found) expect(text.slice(index)).toMatch(/^(?:!\[|!file\[|<img)/i)
})

it('reads the attributes of a tag that closes', () => {
  // Offset 2 is just after `<a`. The quoted `>` doesn't end the tag, and a `=` where a name is
  // expected becomes part of that name.
  expect(readTagAttributes(`<a b c = d e='f>' =g/>`, 2)).toEqual(
    new Map([
      ['b', ''],
      ['c', 'd'],
      ['e', 'f>'],
      ['=g', ''],
    ]),
  )
  // The quote never closes, so the `>` belongs to the value and the tag has no end.
  expect(readTagAttributes('<a b="c>', 2)).toBeUndefined()
})

// Queries are ignored, so a renewed signature still matches. An address that is empty without its
// query matches nothing, or else `?sig=1` would equal `?sig=2`.
it.each([
  ['/a b.png', '/a%20b.png', true],
  ['https://x.example/a?sig=1', 'https://x.example/a?sig=2', true],
  ['?sig=1', '?sig=2', false],
  ['', '', false],
  ['/[a].png', '/%5Ba%5D.png', true],
  ['/100%.png', '/100%25.png', true],
])('matches %s with %s: %s', (embedded, stored, matches) => {
  expect(matchesAttachmentURL(embedded, stored)).toBe(matches)
})

it('leaves out a second upload of a file that the text shows', () => {
  const [shown, again, bigger] = [
    file('1'),
    file('2', { filename: '1.png' }),
    file('3', { filename: '1.png', size_bytes: 11 }),
  ]
  // Only file 1 is in the text. File 2 has the same name, type and size and is dropped, while file
  // 3 stays because it has 11 bytes instead of 10.
  expect(selectStandaloneAttachments('![x](/uploads/1.png)', [shown, again, bigger])).toEqual([bigger])
  // An empty text shows nothing, so both copies stay in the given order.
  expect(selectStandaloneAttachments('', [again, shown])).toEqual([again, shown])
})

it('lists the distinct files of all texts, each text before the files below it, images before others', () => {
  const notes = file('4', { filename: 'notes.zip', content_type: 'application/zip', url: '/uploads/notes.zip' })
  const [pdf, photo] = [file('5', { filename: 'a.pdf', content_type: '' }), file('6')]
  const items = collectAttachmentSequence(
    [
      {
        id: 'description',
        content: '![x](/uploads/1.png)\n\n!file[notes.zip](/uploads/notes.zip)',
        attachments: [file('1'), notes],
      },
      undefined,
      {
        id: 'comment',
        content: '![again](/uploads/1.png) ![odd](https://x.example/odd.zip)',
        attachments: [file('1'), pdf, photo],
      },
      { id: 'hidden', content: 'a', attachments: [file('7')], standalone: false },
    ],
    (_type, name) => !name.endsWith('.zip'),
  )
  // File 1 keeps its first position, and the external image has its URL as key because no record
  // matches it. Photo 6 moves ahead of PDF 5, although it was attached after it.
  expect(items.map(({ key, blockId }) => [key, blockId])).toEqual([
    ['1', 'description'],
    ['https://x.example/odd.zip', 'comment'],
    ['6', 'comment'],
    ['5', 'comment'],
  ])
})

// The workspace slug is optional and a trailing slash is accepted. A query, a further segment,
// another origin, a malformed escape, dot segments or a user name make the result undefined.
it.each([
  ['/acme/issues/AC-1/', { kind: 'issue', id: 'AC-1', slug: 'acme' }],
  ['https://app.example/issues/AC-1', { kind: 'issue', id: 'AC-1', slug: undefined }],
  ['https://elsewhere.example/acme/issues/AC-1', undefined],
  ['/acme/issues/AC-1?comment=2', undefined],
  ['/acme/issues', undefined],
  ['/acme/issues/AC-1/deliverables', undefined],
  ['/acme/issues/%E0', undefined],
  ['//app.example/issues/AC-1', undefined],
  ['https://app.example/words/../issues/AC-1', undefined],
  ['https://words@app.example/issues/AC-1', undefined],
])('reads %s as the page of %o', (href, link) => {
  expect(parseWorkspaceEntityLink(href, 'https://app.example')).toEqual(link)
})
