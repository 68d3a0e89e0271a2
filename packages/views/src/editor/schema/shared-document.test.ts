/*
 * Tests that a shared Yjs document gives back the Markdown and editor JSON put into it, even after
 * its content was damaged. Most cases build a document with createYDoc, change its fragment
 * directly through Yjs, where the editor's schema has no say, and compare what ydocToMarkdown
 * writes. The expected text shows how much must survive: the words and the blocks around the
 * damage, without the invalid part. Each case makes its own document, so the cases can run in any
 * order.
 */
import { expect, it } from 'vitest'
import type { JSONContent } from '@tiptap/core'
import { applyUpdate, Doc, encodeStateAsUpdate, Map as SharedMap, XmlElement, XmlFragment, XmlText } from 'yjs'
import { COLLAB_FIELD } from './codec.ts'
import { createDocumentCodec } from './create-document-codec.ts'

const { parse, serialize, createYDoc, ydocToJSON, ydocToMarkdown, applyJSON } = createDocumentCodec()
const paragraph = (text: string) => ({ type: 'paragraph', content: [{ type: 'text', text }] })

it.each([
  '',
  ' \n ',
  'a\n\n```\nb\n```',
  '1. \n',
  '- [x] a\n   - b',
  '| a |\n| --- |\n| b |',
  '**a** [@Ada](mention://member/u1)',
])('gives back from a shared document what was put in: %j', (markdown) => {
  const shared = createYDoc(markdown)
  // Compared with a plain round trip through parse and serialize, so that a case fails if the
  // shared document adds a difference, not if the serializer writes the input in another form.
  expect(ydocToMarkdown(shared)).toBe(serialize(parse(markdown)))
  // Holds also for empty text and for texts that end with a code block, list or table: the
  // document then ends with a paragraph that the Markdown doesn't show.
  expect(ydocToJSON(shared).content!.at(-1)!.type).toBe('paragraph')
})

it('puts a paragraph into list items that lack one, which an editor would otherwise delete for everyone', () => {
  const nested = { type: 'orderedList', content: [{ type: 'listItem', content: [paragraph('kept')] }] }
  const broken: JSONContent = {
    type: 'doc',
    content: [{ type: 'taskList', content: [{ type: 'taskItem', attrs: { checked: true }, content: [nested] }] }],
  }
  const shared = createYDoc('')
  applyJSON(shared, broken, 'test')
  const [item] = ydocToJSON(shared).content![0]!.content!
  // The item held nothing but the ordered list, so the paragraph in front of it comes from the
  // repair.
  expect(item!.content!.map(({ type }) => type)).toEqual(['paragraph', 'orderedList'])
  expect(item!.attrs).toEqual({ checked: true })
})

it('changes only what differs, in one step that names where it comes from', () => {
  const shared = createYDoc('one\n\ntwo\n\nthree')
  const fragment = shared.getXmlFragment(COLLAB_FIELD)
  const before = fragment.toArray()
  const origins: unknown[] = []
  // Yjs emits one update per transaction that changes something, so the length of this list also
  // counts the steps. A deletion and an insertion in separate transactions would give two origins.
  shared.on('update', (_, origin) => origins.push(origin))
  applyJSON(shared, parse('one\n\n2\n\nthree'), 'a reload')
  expect(origins).toEqual(['a reload'])
  expect(ydocToMarkdown(shared)).toBe('one\n\n2\n\nthree')
  // Yjs gives inserted blocks new ids, so a paragraph that was deleted and written again with the
  // same words would not equal the earlier one.
  expect([fragment.get(0), fragment.get(2)]).toEqual([before[0], before[2]])
})

it.each([
  ['![a](b.png)', '![](b.png)', 'alt'],
  ['```ts\nc\n```', '```\nc\n```', 'language'],
  ['See [@Ada](mention://member/u1)', 'See [@u1](mention://member/u1)', 'label'],
  ['See [/plan](slash://skill/s1)', 'See [/?](slash://skill/s1)', 'label'],
  ['See [this](/a "b")', 'See [this](/a)', 'title'],
  ['See [this](/a)', 'See [this]()', 'href'],
])('drops attributes of the wrong type from %s, which would crash every editor', (markdown, repaired, name) => {
  const shared = createYDoc(markdown)
  const spoil = (type: unknown): void => {
    if (type instanceof XmlText) {
      // The delta has one entry per run of equal formatting. In "See [this](/a)" the first is "See
      // " and the second the link. Before a mention or command there is just the first, because
      // chips are elements of their own.
      const [, linked] = type.toDelta() as { insert: string; attributes: { link: object } }[]
      // The link starts at 4, after "See ". Its other attributes are copied, so that a single one
      // has the wrong type.
      if (linked) type.format(4, linked.insert.length, { link: { ...linked.attributes.link, [name]: { text: 1 } } })
    } else if (type instanceof XmlElement && type.getAttribute(name)) type.setAttribute(name, { text: 1 })
    // In Yjs an XmlElement is an XmlFragment too, so this descends from the root through all
    // nested elements.
    if (type instanceof XmlFragment) for (const child of type.toArray()) spoil(child)
  }
  spoil(shared.getXmlFragment(COLLAB_FIELD))
  expect(ydocToMarkdown(shared)).toBe(repaired)
})

// Invalid values give way to a default instead of the nearest valid one: the level 1,000,000,000
// becomes "# a", not six signs, and a list from 2 whose start is NaN begins at 1. The name
// "constructor" is inherited by plain objects, so a lookup that ignores ownership would find it.
it.each([
  ['# a', 'heading', { level: -1 }, '# a'],
  ['# a', 'heading', { level: 1_000_000_000 }, '# a'],
  ['2. a', 'orderedList', { start: Number.NaN }, '1. a'],
  ['a', 'paragraph', { constructor: 'b' }, 'a'],
  ['| a |\n| --- |', 'tableHeader', { colspan: 30_000_000, rowspan: 30_000_000 }, '| a |\n| --- |'],
  ['| a |\n| --- |', 'tableHeader', { colspan: 0.5, colwidth: { a: 1 } }, '| a |\n| --- |'],
])('writes the rest of a text whose %j has invalid attributes', (markdown, name, attributes, repaired) => {
  const shared = createYDoc(markdown)
  // Walks the whole tree, because header cells lie below a table and its row.
  for (const block of shared.getXmlFragment(COLLAB_FIELD).createTreeWalker((type) => type instanceof XmlElement))
    if (block instanceof XmlElement && block.nodeName === name)
      for (const [key, value] of Object.entries(attributes)) block.setAttribute(key, value as never)
  expect(ydocToMarkdown(shared)).toBe(repaired)
})

it('writes the rest of a text in which thousands of blocks are nested', () => {
  const shared = createYDoc('a')
  shared.transact(() => {
    let parent: XmlFragment = shared.getXmlFragment(COLLAB_FIELD)
    // Puts each quote into the one before, 20,000 levels deep. A conversion that calls itself for
    // each level could exhaust the call stack and lose the paragraph "a" as well. The quotes
    // contain no text, so nothing of them is expected.
    for (let level = 0; level < 20_000; level += 1) {
      const quote = new XmlElement('blockquote')
      parent.insert(parent.length, [quote])
      parent = quote
    }
  })
  expect(ydocToMarkdown(shared)).toBe('a')
})

/**
 * An element as an array: its name, then its children. Strings after the first place are texts, so
 * ['callout', 'a', ['hardBreak'], 'b'] has three children.
 */
interface PlannedElement extends Array<Plan> {
  0: string
}
type Plan = string | PlannedElement
const build = (plan: Plan): XmlElement | XmlText => {
  if (typeof plan === 'string') return new XmlText(plan)
  const element = new XmlElement(plan[0])
  // Yjs holds children back until the element is inserted into a document. Reading them has to
  // wait until then.
  element.insert(0, plan.slice(1).map(build))
  return element
}

it.each<{ what: string; plan: Plan; markdown: string }>([
  { what: 'an unknown block', plan: ['callout', ['paragraph', 'a'], ['paragraph', 'b']], markdown: 'a\n\nb' },
  { what: 'text in an unknown block', plan: ['callout', 'a', ['hardBreak'], 'b'], markdown: 'a\nb' },
  { what: 'text outside of paragraphs', plan: ['blockquote', 'a', ['paragraph', 'b']], markdown: '> a\n>\n> b' },
  { what: 'a paragraph in a paragraph', plan: ['paragraph', ['paragraph', 'a'], 'b'], markdown: 'ab' },
  { what: 'an item without its list', plan: ['listItem', ['paragraph', 'a']], markdown: '- a' },
  { what: 'an item of another list', plan: ['bulletList', ['taskItem', ['paragraph', 'a']]], markdown: '- a' },
  {
    what: 'a list in a cell',
    plan: ['tableCell', ['bulletList', ['listItem', ['paragraph', 'a']]]],
    markdown: '| a |\n| --- |',
  },
  { what: 'a heading in a table', plan: ['table', ['heading', 'a']], markdown: '| a |\n| --- |' },
  { what: 'a chip in code', plan: ['codeBlock', 'a', ['mention'], 'b'], markdown: '```\nab\n```' },
  { what: 'an element named like text', plan: ['paragraph', ['text', 'a'], 'b'], markdown: 'ab' },
])('keeps the words of $what, and what is around them', ({ plan, markdown }) => {
  const shared = createYDoc('before\n\nafter')
  // Index 1 lies between the two paragraphs, so the comparison also shows whether the repair
  // swallows or merges a neighbour.
  shared.getXmlFragment(COLLAB_FIELD).insert(1, [build(plan)])
  expect(ydocToMarkdown(shared)).toBe(`before\n\n${markdown}\n\nafter`)
})

it.each(['a', '```\na\n```'])('removes marks that %j cannot have', (markdown) => {
  const shared = createYDoc(markdown)
  const text = (shared.getXmlFragment(COLLAB_FIELD).get(0) as XmlElement).get(0) as XmlText
  // Bold is added just for the code block, because a paragraph may have it and would be written
  // with asterisks.
  text.format(0, 1, { underline: {}, ...(markdown !== 'a' && { bold: {} }) })
  text.insertEmbed(1, { a: 1 })
  expect(ydocToMarkdown(shared)).toBe(markdown)
})

it('keeps the words of an unknown block with shared types in its attributes and texts', () => {
  const shared = createYDoc('before')
  const block = build(['callout', ['paragraph', 'ab']]) as XmlElement
  shared.getXmlFragment(COLLAB_FIELD).insert(1, [block])
  // Read after the insertion above, since the block has no readable children before it belongs to
  // a document.
  const line = block.get(0) as XmlElement
  line.setAttribute('id', new SharedMap() as never)
  ;(line.get(0) as XmlText).insertEmbed(1, new SharedMap())
  expect(ydocToMarkdown(shared)).toBe('before\n\nab')
})

it('keeps a text in which another client has formatted blocks like letters', () => {
  const shared = createYDoc('One\n\nTwo')
  const other = new Doc()
  applyUpdate(other, encodeStateAsUpdate(shared))
  // A root type in Yjs gets its kind from the first call that asks for it. The new document has
  // received the blocks but not their kind, so it can open them as text and format the first block
  // like a letter. The same call on the first document would throw, as its root is already a
  // fragment.
  other.getText(COLLAB_FIELD).format(0, 1, { bold: true })
  applyUpdate(shared, encodeStateAsUpdate(other))
  expect(ydocToMarkdown(shared)).toBe('One\n\nTwo')
})

it('writes no character at which a database could cut off the text', () => {
  const shared = createYDoc('a\n\n```ts\nb\n```\n\n![c](d.png)')
  const [line, code, image] = shared.getXmlFragment(COLLAB_FIELD).toArray() as XmlElement[]
  ;(line!.get(0) as XmlText).insert(1, '\0')
  // The character is in the middle, so "ts" shows that it alone is removed, and that the value is
  // neither dropped nor cut to "t".
  code!.setAttribute('language', 't\0s')
  image!.setAttribute('alt', 'c\0')
  expect(ydocToMarkdown(shared)).toBe('a\n\n```ts\nb\n```\n\n![c](d.png)')
})

it.each([
  { what: 'a table with merged cells', count: 1, rows: 50, width: 2, first: 2, span: 50 },
  { what: 'a table with one very wide row', count: 1, rows: 2000, width: 1, first: 2000, span: 1 },
  { what: 'many small tables with a wide row', count: 100, rows: 20, width: 1, first: 100, span: 1 },
])('does not fill up $what', ({ count, rows, width, first, span }) => {
  const shared = createYDoc('')
  const row = (length: number): Plan => [
    'tableRow',
    ...Array.from({ length }, (): Plan => ['tableCell', ['paragraph', 'a']]),
  ]
  const table: Plan = ['table', row(first), ...Array.from({ length: rows - 1 }, () => row(width))]
  const text = shared.getXmlFragment(COLLAB_FIELD)
  text.insert(
    0,
    Array.from({ length: count }, () => build(table)),
  )
  for (const cell of text.createTreeWalker(() => true))
    if (cell instanceof XmlElement && cell.nodeName === 'tableCell')
      for (const name of ['colspan', 'rowspan']) cell.setAttribute(name, span as never)
  const written = ydocToMarkdown(shared)
  // All cells that exist must be written: 2 + 2 * 49 = 100 for the merged cells, 2000 + 1999 =
  // 3999 for the wide row, and 100 * (100 + 19) = 11,900 for the small tables.
  expect(written.match(/a/g)).toHaveLength(count * (first + width * (rows - 1)))
  // Filling the wide table up to a rectangle would take 2000 * 2000 cells, and the small ones 100
  // * 100 * 20. Without any "|" the match is null, which counts as 0.
  expect(written.match(/\|/g)?.length ?? 0).toBeLessThan(15_000)
})
