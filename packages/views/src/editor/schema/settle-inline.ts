import { formulaSource } from '@quorvel/ui/markdown/formula.ts'
import { detectLinks, mayHoldLinks } from '@quorvel/ui/markdown/detect-links.ts'
import { Mark, type Node } from '@tiptap/pm/model'

/** Part of a line: a text, a line break, or a node such as a mention. */
export interface Piece {
  /** "\n" for a line break, "" for a node. */
  text: string
  node?: Node
  marks: readonly Mark[]
  /** Whether a line break in a table cell separates paragraphs. */
  partsParagraphs?: boolean
}

const isBreak = ({ text }: Piece) => text === '\n'
const isCode = ({ marks }: Piece) => marks.some(({ type }) => type.name === 'code')
const isSpace = (piece: Piece) => !piece.node && !isCode(piece) && /^\s*$/.test(piece.text)

/** Splits text at line breaks and at the spaces at its ends, because marks must not include them. */
function toPieces(node: Node): Piece[] {
  const { marks } = node
  if (node.type.name === 'hardBreak') return [{ text: '\n', marks: [] }]
  // The parser reads a formula as text.
  if (node.type.name === 'inlineMath') return [{ text: `$${node.attrs['expression']}$`, marks }]
  // A mention is a link itself, so it can't be part of a link or of code.
  if (!node.isText)
    return [{ text: '', node, marks: marks.filter(({ type: { name } }) => name !== 'link' && name !== 'code') }]
  if (isCode({ text: '', marks })) return [{ text: node.text!.replace(/\r?\n/g, ' '), marks }]
  return node
    .text!.split(/(\r?\n|^[^\S\r\n]+|[^\S\r\n]+$|[^\S\r\n]+(?=\r?\n)|(?<=\n)[^\S\r\n]+)/)
    .filter(Boolean)
    .map((text) => (/^\r?\n$/.test(text) ? { text: '\n', marks: [] } : { text, marks }))
}

/** Matches formulas and comments, which must not be changed. When used with `split`, they are at the odd indices. */
export const literalText = new RegExp(`(${formulaSource}|<!--(?:(?!-->)[^])*-->)`)

/** Turns plain URLs into links, because they are links when the stored text is read. */
function linkAddresses(pieces: Piece[], textblock: Node): Piece[] {
  if (!mayHoldLinks(textblock.textContent)) return pieces
  const { link } = textblock.type.schema.marks
  return pieces.flatMap((piece) => {
    if (piece.node || isCode(piece) || piece.marks.some(({ type }) => type === link)) return [piece]
    const parts: Piece[] = []
    piece.text.split(literalText).forEach((part, index) => {
      let done = 0
      for (const { start, end, text, target } of index % 2 ? [] : detectLinks(part)) {
        parts.push({ text: part.slice(done, start), marks: piece.marks })
        parts.push({ text, marks: link!.create({ href: target }).addToSet(piece.marks) })
        done = end
      }
      parts.push({ text: part.slice(done), marks: piece.marks })
    })
    return parts.filter(({ text }) => text)
  })
}

/**
 * Removes spaces at the ends of a line, except for its indentation. A single space is usually a leftover, unless the text has several
 * lines, such as the output of a command.
 */
function trimLine(line: Piece[], isOnly: boolean): Piece[] {
  const start = line.findIndex((piece) => !isSpace(piece))
  const end = line.findLastIndex((piece) => !isSpace(piece)) + 1
  const indentation = line.slice(0, Math.max(0, start))
  return line.slice(isOnly && indentation.map(({ text }) => text).join('') === ' ' ? start : 0, end)
}

function trimLines(pieces: Piece[]): Piece[] {
  const kept: Piece[] = []
  const isOnly = !pieces.some(isBreak)
  let start = 0
  for (let index = 0; index <= pieces.length; index++) {
    const piece = pieces[index]
    if (piece && !isBreak(piece)) continue
    kept.push(...trimLine(pieces.slice(start, index), isOnly))
    if (piece && kept.length > 0) kept.push(piece)
    start = index + 1
  }
  while (kept.length > 0 && isBreak(kept.at(-1)!)) kept.pop()
  return kept
}

/** Removes marks from spaces at the ends, and joins marks that continue on the next line. */
function settleMarks(pieces: Piece[]): Piece[] {
  const marksAround = (order: Piece[]) => {
    let marks: readonly Mark[] = []
    return order.map((piece) => (isSpace(piece) ? marks : (marks = piece.marks)))
  }
  const before = marksAround(pieces)
  const after = marksAround(pieces.toReversed()).toReversed()
  return pieces.map((piece, index) => {
    if (!isSpace(piece)) return piece
    const held = isBreak(piece) ? before[index]! : piece.marks
    return { ...piece, marks: held.filter((mark) => mark.isInSet(before[index]!) && mark.isInSet(after[index]!)) }
  })
}

function joinTexts(pieces: Piece[]): Piece[] {
  const joined: Piece[] = []
  for (const piece of pieces) {
    const last = joined.at(-1)
    const joins = last && !last.node && !piece.node && !isBreak(last) && !isBreak(piece)
    if (joins && Mark.sameSet(last.marks, piece.marks)) joined.splice(-1, 1, { ...last, text: last.text + piece.text })
    else joined.push(piece)
  }
  return joined
}

const linkOf = (piece: Piece | undefined) => piece?.marks.find(({ type }) => type.name === 'link')

/**
 * Turns links to mentions into mentions. Names with brackets that another application hasn't escaped are parsed as links
 * at first, but would be parsed as mentions once their brackets are escaped.
 */
function toMentions(pieces: Piece[], { type: { schema } }: Node): Piece[] {
  return pieces.map((piece, index) => {
    const link = linkOf(piece)
    const [, type, id] = /^mention:\/\/(\w+)\/([^)]+)$/.exec(link?.attrs['href'] ?? '') ?? []
    const isWhole = [index - 1, index + 1].every((beside) => !link || !linkOf(pieces[beside])?.eq(link))
    if (!id || !isWhole || !piece.text) return piece
    const node = schema.nodes['mention']!.create({ type, id, label: piece.text.replace(/^@/, '') })
    return { text: '', node, marks: link!.removeFromSet(piece.marks) }
  })
}

/** Returns the content of a paragraph or heading without differences that readers can't see. */
export function settleInline(textblock: Node): Piece[] {
  const pieces: Piece[] = []
  textblock.forEach((node) => pieces.push(...toPieces(node)))
  return toMentions(joinTexts(settleMarks(trimLines(linkAddresses(pieces, textblock)))), textblock)
}

/** Returns the content of a table cell as one line, because Markdown tables don't allow more. */
export function settleCell(cell: Node): Piece[] {
  return cell.children
    .filter(({ attrs }) => !attrs['uploading'])
    .flatMap((block, index) => [
      ...(index > 0 ? [{ text: '\n', marks: [], partsParagraphs: true }] : []),
      ...(block.isTextblock ? settleInline(block) : [{ text: '', node: block, marks: [] }]),
    ])
}
