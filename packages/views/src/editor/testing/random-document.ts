/*
 * Builds random documents as editor JSON, with text full of characters that mean something in
 * Markdown. All choices draw from one generator made from the seed, so a seed gives the same
 * document again only while the order of the draws stays the same. The top level is filled through
 * `block`, which calls itself with a greater depth for quotes and list items, while paragraphs and
 * headings get their text from `line` and `inline`.
 */
import type { JSONContent } from '@tiptap/core'
import { MARK_ORDER } from '../schema/read-inline.ts'
import { createRandom } from './random.ts'

/**
 * Joined without a space, entries can form syntax that none of them holds alone: `[`, `a` and
 * `](b)` become `[a](b)`. An entry that is listed twice is drawn twice as often.
 */
const words = [
  'a',
  'word',
  '重要。',
  '下一步',
  'café',
  '😀',
  '#',
  '##',
  '-',
  '+',
  '*',
  '1.',
  '12)',
  '>',
  '---',
  '***',
  '===',
  '==',
  '=',
  '~',
  '~~',
  '_',
  '__init__',
  'snake_case',
  '`',
  '```',
  '$',
  '$$',
  '[',
  ']',
  '[x]',
  '[ ]',
  '](b)',
  '![',
  '!',
  '(c)',
  '|',
  '| - |',
  '\\',
  '\\*',
  '&amp;',
  '&',
  '<b>',
  '</b>',
  '<div>',
  '<',
  '>',
  '<!--',
  '-->',
  ':',
  '[^1]',
  '[^1]: note',
  '[a]: b',
  '!file[a](/uploads/a)',
  '{',
  '"',
  "'",
  '&nbsp;',
  'x\u00A0y',
  'x\ty',
  '“重要”',
  '”',
  '$x$',
  '$5',
  'ABC-1',
  '[@A](mention://member/u)',
  '[/r](slash://skill/s)',
  '<summary>',
  '<mark>',
  '|a|b|',
  ':-',
  '&#35;',
  '[a][b]',
  '<br>',
  '**bold**',
  '==x==',
]

/** Creates a valid document from a seed. Excludes differences that readers can't see. */
export function randomDocument(seed: number): JSONContent {
  const { below, chance, pick } = createRandom(seed)
  const several = <Item>(most: number, make: () => Item) => Array.from({ length: 1 + below(most) }, make)

  const text = () => several(4, () => pick(words)).join(pick([' ', ' ', '', '  ']))
  const mark = (type: string) =>
    type === 'link'
      ? {
          type,
          attrs: {
            href: pick(['b', '/c d', 'x(y', 'e_f_?g=1&amp;h', '<i>', '#j']),
            title: pick([null, null, 'a "b"']),
          },
        }
      : { type }
  const inline = (): JSONContent => {
    // The filter keeps the order of `MARK_ORDER`. It can also leave no mark at all, so fewer than
    // 40% of these texts are marked.
    const marks = chance(0.4) ? MARK_ORDER.filter(() => chance(0.3)).map(mark) : []
    const marked = marks.length > 0 ? { marks } : {}
    // Mentions and commands get no link or code mark. The text that shows its own address adds its
    // own link, so it must not get a second one from here.
    const atomMarks = marks.filter(({ type }) => type !== 'link' && type !== 'code')
    const markedAtom = atomMarks.length > 0 ? { marks: atomMarks } : {}
    if (chance(0.08))
      return {
        type: 'mention',
        attrs: {
          id: 'u1',
          label: pick(['Ada', 'a]b\\', 'x (y)', '@a *b*']),
          type: pick(['member', 'issue', 'all', 'doc']),
        },
        ...markedAtom,
      }
    if (chance(0.03))
      return { type: 'slashCommand', attrs: { id: 's1', label: pick(['review', 'a [b]']) }, ...markedAtom }
    if (chance(0.04)) {
      const href = pick(['https://x.y/__a__?b=c', './a_b.md'])
      return { type: 'text', text: href, marks: [{ type: 'link', attrs: { href, title: null } }, ...atomMarks] }
    }
    return { type: 'text', text: text(), ...marked }
  }
  const line = () => {
    const nodes: JSONContent[] = []
    for (const node of chance(0.1) ? [] : several(5, inline)) {
      // A break is only added between two nodes, so a line never starts or ends with one.
      if (nodes.length > 0 && chance(0.15)) nodes.push({ type: 'hardBreak' })
      nodes.push(node)
    }
    // `isEmpty` recognises an empty paragraph by the missing `content`. An empty array would not
    // count.
    return nodes.length > 0 ? { content: nodes } : {}
  }
  const paragraph = (): JSONContent => ({ type: 'paragraph', ...line() })
  const code = () =>
    pick(['', 'x', 'a\n\n  b', '```\n', '\tif\n', ' ', '- a\n- b', '$$', '</div>', 'a\n', '\n', '> `````\n  ~~~'])
  const image = () => ({
    type: 'image',
    attrs: {
      src: pick(['/a.png', 'b c.png', 'd(e.png']),
      alt: pick(['', 'a', 'x [y]', text().trim()]),
      title: pick([null, 'a "b"']),
    },
  })

  const item = (type: string, depth: number): JSONContent => ({
    type,
    ...(type === 'taskItem' && { attrs: { checked: chance(0.5) } }),
    content: [paragraph(), ...(chance(0.4) ? several(3, () => block(depth + 1)) : [])],
  })
  // Up to 12 items let the numbers grow wider within a list: a start of 98 with 12 items ends at
  // 109.
  const list = (type: string, itemType: string, depth: number, attrs?: object): JSONContent => ({
    type,
    ...(attrs && { attrs }),
    content: several(chance(0.05) ? 12 : 3, () => item(itemType, depth)),
  })
  const table = (): JSONContent => {
    // Drawn once per table, so that all its rows agree in the number and alignment of their cells.
    const columns = several(3, () => pick([null, null, 'left', 'center', 'right']))
    const row = (type: string) => ({
      type: 'tableRow',
      content: columns.map((align) => ({
        type,
        attrs: { align },
        content: several(2, () => (chance(0.1) ? image() : paragraph())),
      })),
    })
    return { type: 'table', content: [row('tableHeader'), ...several(2, () => row('tableCell'))] }
  }
  const block = (depth: number): JSONContent => {
    // Ends the nesting, because at depth 4 only paragraphs are made.
    if (depth > 3 || chance(0.45)) return paragraph()
    // The entries are functions, so only the picked one is built. Building all of them would nest
    // through every branch and use up draws.
    return pick([
      () => ({ type: 'heading', attrs: { level: 1 + below(6) }, ...line() }),
      () => ({ type: 'blockquote', content: several(3, () => block(depth + 1)) }),
      () => list('bulletList', 'listItem', depth),
      () => list('orderedList', 'listItem', depth, { start: pick([1, 1, 0, 9, 98]) }),
      () => list('taskList', 'taskItem', depth),
      () => ({
        type: 'codeBlock',
        attrs: pick([{ language: 'js' }, {}, { language: 'mermaid', meta: 'title="a b"' }]),
        ...textContent(code()),
      }),
      () => ({ type: 'horizontalRule' }),
      image,
      table,
      () => ({ type: 'blockMath', attrs: { expression: pick(['x', 'a\n\nb', '\\frac{a}{b}', '', ' x_1 ', '    y']) } }),
      () => ({ type: 'fileCard', attrs: { href: '/uploads/a.pdf', filename: pick(['a.pdf', 'x [y].pdf']) } }),
    ])()
  }
  // ProseMirror doesn't allow empty text nodes, so empty code gets no content.
  const textContent = (value: string) => (value ? { content: [{ type: 'text', text: value }] } : {})

  const isEmpty = (node: JSONContent | undefined) => node?.type === 'paragraph' && !node.content
  const content = several(6, () => block(0))
  // `writeMarkdown` drops empty paragraphs at both ends, so they could not be read back from the
  // Markdown.
  while (isEmpty(content[0])) content.shift()
  while (isEmpty(content.at(-1))) content.pop()
  return { type: 'doc', content: content.length > 0 ? content : [{ type: 'paragraph' }] }
}
