import MarkdownIt from 'markdown-it'
import type { Range } from './ranges.ts'

const parser = new MarkdownIt({ html: true })

const wanted = new Set(['fence', 'code_block', 'reference_definition', 'html_block'])

interface Block extends Range {
  type: string
}

let lastScan: { text: string; blocks: Block[] } | undefined

/**
 * Finds code blocks, link definitions and HTML blocks. Ranges start with the first line of a block and end with its
 * last.
 */
function scanBlocks(text: string): Block[] {
  // Cached, because links and code are searched one after another in the same text.
  if (lastScan?.text === text) return lastScan.blocks
  const tokens: ReturnType<typeof parser.parse> = []
  parser.block.parse(text.replace(/\r\n?/g, '\n'), parser, {}, tokens)
  const found = tokens.filter(({ type }) => wanted.has(type))
  const lineStarts = [0]
  if (found.length > 0)
    for (const { index, 0: lineBreak } of text.matchAll(/\r\n?|\n/g)) lineStarts.push(index + lineBreak.length)
  const blocks = found.map(({ type, map }) => {
    const [first, after] = map!
    const end = lineStarts[after]
    const lineBreak = text[end! - 2] === '\r' ? 2 : 1
    return { type, start: lineStarts[first]!, end: end === undefined ? text.length : end - lineBreak }
  })
  lastScan = { text, blocks }
  return blocks
}

/**
 * Finds fenced and indented code blocks. Their extent depends on the surrounding lists and quotes, so the text must be
 * parsed.
 */
export function findBlockCodeRanges(text: string): Range[] {
  return /```|~~~| {4}|\t/.test(text)
    ? scanBlocks(text).filter(({ type }) => type === 'fence' || type === 'code_block')
    : []
}

/** Finds link definitions, which are lines such as `[name]: address`. */
export function findLinkDefinitionRanges(text: string): Range[] {
  return text.includes(']:') ? scanBlocks(text).filter(({ type }) => type === 'reference_definition') : []
}

/** Finds HTML blocks, in which Markdown isn't parsed. */
export function findHtmlBlockRanges(text: string): Range[] {
  return /^[^\w\n]*</m.test(text) ? scanBlocks(text).filter(({ type }) => type === 'html_block') : []
}
