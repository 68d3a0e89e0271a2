/*
 * Compares how the editor and an independent Markdown parser, mdast, understand the same text.
 * Their trees differ in names and nesting, so outlineOfEditor and outlineOfReader reduce both to
 * an Outline, in which equal structures are equal arrays. The test compares the outlines of the
 * given text, then those of the text that the editor saves. The mdast side goes through
 * preprocessMarkdown first, while the editor's parse gets the text as it is.
 */
import type { JSONContent } from '@tiptap/core'
import type { Nodes, PhrasingContent } from 'mdast'
import { fromMarkdown } from 'mdast-util-from-markdown'
import { gfmFromMarkdown } from 'mdast-util-gfm'
import { gfm } from 'micromark-extension-gfm'
import { expect, it } from 'vitest'
import { preprocessMarkdown } from './preprocess-markdown.ts'
import { createDocumentCodec } from './create-document-codec.ts'
import { mentionText } from './mention.ts'

const { parse, serialize } = createDocumentCodec()

/** The structure on which both parsers should agree: nested blocks, and texts with their marks. */
type Outline = string | Outline[]

/**
 * Joins neighbours with the same marks, because the parsers cut texts at different places: "a" and
 * "b" in bold, then a plain "c", become "bold:ab" and "c".
 */
const joinTexts = (texts: [marks: string, text: string][]) => {
  const joined: typeof texts = []
  for (const [marks, text] of texts) {
    const last = joined.at(-1)
    // Changes the pair that was created below for the result, not the one passed in.
    if (last?.[0] === marks) last[1] += text
    else joined.push([marks, text])
  }
  return joined.map(([marks, text]) => (marks ? `${marks}:${text}` : text))
}

const markNames: Record<string, string> = { strong: 'bold', emphasis: 'italic', delete: 'strike', inlineCode: 'code' }

function outlineOfEditor({ type, attrs, content = [] }: JSONContent): Outline {
  if (type === 'codeBlock')
    return ['code', [attrs!['language'], attrs!['meta']].filter(Boolean).join(' '), content[0]?.text ?? '']
  if (type === 'image') return ['image', attrs!['src'], attrs!['alt']]
  if (type === 'fileCard') return ['file', attrs!['href']]
  if (type === 'horizontalRule') return ['rule']
  if (type !== 'paragraph' && type !== 'heading') {
    // In mdast, bullets, numbers and tasks are all one type of list, and tasks differ by their
    // items. An ordered list keeps its start, as in "list 3".
    const kind = { bulletList: 'list', taskList: 'list', orderedList: `list ${attrs?.['start']}` }[type!] ?? type!
    const name = { listItem: 'item', taskItem: `item ${attrs?.['checked']}`, tableHeader: 'tableCell' }[kind] ?? kind
    return [name, ...content.map(outlineOfEditor)]
  }
  const texts = content.map((node): [string, string] => {
    const marks = (node.marks ?? []).map((mark) => (mark.type === 'link' ? `link ${mark.attrs!['href']}` : mark.type))
    const { id, type: kind } = node.attrs ?? {}
    if (node.type === 'mention') return [`link mention://${kind}/${id}`, mentionText(node.attrs!)]
    // Sorted, so that bold within italic equals italic within bold.
    return [marks.toSorted().join(' '), node.type === 'hardBreak' ? '\n' : node.text!]
  })
  return [type === 'heading' ? `heading ${attrs!['level']}` : type, ...joinTexts(texts)]
}

function outlineOfReader(node: Nodes): Outline {
  const children = 'children' in node ? node.children : []
  const inline = (nodes: PhrasingContent[], marks: string[] = []): [string, string][] =>
    nodes.flatMap((child) => {
      // The editor's hardBreak is written as "\n" too. That makes it equal to both forms in mdast:
      // a break node, and a newline inside a text's value.
      if (child.type === 'break') return [['', '\n']]
      // Types without an entry, such as plain text, add no mark.
      const own = child.type === 'link' ? `link ${child.url}` : markNames[child.type]
      const all = own ? [...marks, own] : marks
      if ('children' in child) return inline(child.children, all)
      // A picture in the middle of a line has neither children nor a value and is left out.
      return 'value' in child ? [[all.toSorted().join(' '), child.value]] : []
    })
  switch (node.type) {
    case 'code':
      return ['code', [node.lang, node.meta].filter(Boolean).join(' '), node.value]
    case 'thematicBreak':
      return ['rule']
    case 'html':
      // Files arrive here as HTML from preprocessMarkdown. Other HTML is kept whole, so that it
      // shows up as a difference.
      return ['file', /data-href="([^"]*)"/.exec(node.value)?.[1] ?? node.value]
    case 'heading':
      return [`heading ${node.depth}`, ...joinTexts(inline(node.children))]
    case 'paragraph': {
      const [first] = node.children
      // A picture is a block in the editor, but mdast wraps it in a paragraph.
      if (first?.type === 'image') return ['image', first.url, first.alt ?? '']
      return ['paragraph', ...joinTexts(inline(node.children))]
    }
    case 'tableCell':
      // Cells contain paragraphs in the editor, but bare text in mdast.
      return ['tableCell', ['paragraph', ...joinTexts(inline(node.children))]]
    case 'listItem': {
      const item = typeof node.checked === 'boolean' ? `item ${node.checked}` : 'item'
      const blocks = children.map(outlineOfReader)
      // List items in the editor begin with a paragraph. So "- # a" gets an empty one before its
      // heading, and an item without content consists of just that.
      return [item, ...(blocks[0]?.[0] === 'paragraph' ? blocks : [['paragraph'], ...blocks])]
    }
    default: {
      const kind = node.type === 'list' && node.ordered ? `list ${node.start}` : node.type
      return [kind === 'root' ? 'doc' : kind, ...children.map(outlineOfReader)]
    }
  }
}

const read = (markdown: string) =>
  outlineOfReader(
    fromMarkdown(preprocessMarkdown(markdown, { cdnDomain: '' }), {
      extensions: [gfm()],
      mdastExtensions: [gfmFromMarkdown()],
    }),
  )

it.each([
  ['headings', '# a\n\nb\n===\n\n### c ###\n\n####### d'],
  ['paragraphs and line breaks', 'a\nb\\\nc  \nd\n\n\ne'],
  ['emphasis', '*a* __b__ ***c*** **d *e* f** ~~g~~ a_b_c **h**i *j * k*'],
  ['single tildes', 'Takes ~5 days (~3 hours).\n\n~a~ ~b ~ c~ ~~d~~ ~/e (~f)'],
  ['addresses with tildes', 'https://x.y/~ada/app and ~/.config/app.json, ~5 of https://x.y/~bo'],
  ['code in a line', '`a` `` b ` c `` `d\\` **`e`**'],
  ['links', '[a](/b) [c **d**](</e f> "g") [h][i] [j]'],
  ['links by angle brackets', '<https://x.y/a> <a@x.y>'],
  ['bare addresses', 'see https://x.y/__a__?b=c&d=e, www.x.y and a@x.y. ./a_b.ts!'],
  ['addresses in code, labels and formulas', '`https://x.y` [https://x.y](/a)\n\n    https://x.y'],
  ['addresses with escapes', 'https://x.y/a\\_b &lt;https://x.y?a&amp;b&gt; !https://x.y/$a$?b=='],
  ['escapes', '\\*a\\* \\[b\\](c) &amp; &copy; \\a'],
  ['quotes', '> a\nb\n> > c\n\n> d\n>\n> - e'],
  ['bullets', '- a\n- b\n  c\n\n  d\n* e\n+ f'],
  ['numbers', '3. a\n4. b\n\n   c\n\n1) d'],
  ['lists within lists', '- a\n   - b\n      1. c\n         - d\n- e\n\n   f'],
  ['the tenth item', '9. a\n10. b\n\n    - c\n\n    d\n\n    ```\n    e\n    ```'],
  ['tasks', '- [ ] a\n- [x] b\n   - [X] c'],
  ['items that begin with a block', '- # a\n- > b\n-\n- ```\n  c\n  ```\n- - d'],
  ['fences', '```js title="a b"\nc\n\n  d\n```\n\n~~~\n```\n~~~\n\n````\n```\n````'],
  ['indented code', 'a\n\n    b\n\n      c\n\nd\n    e'],
  ['rules', '***\n\n- - -\n\n_____\n\na\n***\nb'],
  ['tables', '| a | *b* |\n| :-- | --- |\n| c \\| `d\\|e` | f |\n| g |  |\n\nh'],
  ['pictures', '![a](/b.png)\n\n![c d](<e f.png> "g")'],
  ['mentions', '[@Ada](mention://member/u1) and [ABC-1](mention://issue/i1), [@ id="u2" label="Bo"]'],
  ['files', 'a\n\n!file[b](/uploads/b.pdf)\n\n- c\n\n   !file[d](https://x.y/d)'],
  ['Chinese', '**重要** 下一步 https://x.y/a，然后'],
])('the editor reads %s as readers see them, before and after it saves them', (_, markdown) => {
  const outline = outlineOfEditor(parse(markdown))
  expect(outline).toEqual(read(markdown))
  // Compares outlines instead of Markdown, since saving may spell the same structure differently.
  expect(read(serialize(parse(markdown)))).toEqual(outline)
})
