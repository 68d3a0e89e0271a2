import MarkdownIt from 'markdown-it'
import type { Range } from './ranges.ts'

const parser = new MarkdownIt({ html: true })

/** The stretches of blocks of the given kinds, each from the start of its first line to the end of its last. */
function findBlocks(text: string, kinds: string[]): Range[] {
  const tokens: ReturnType<typeof parser.parse> = []
  parser.block.parse(text.replace(/\r\n?/g, '\n'), parser, {}, tokens)
  const found = tokens.filter(({ type }) => kinds.includes(type))
  if (found.length === 0) return []
  const lineStarts = [0]
  for (const { index, 0: lineBreak } of text.matchAll(/\r\n?|\n/g)) lineStarts.push(index + lineBreak.length)
  return found.map(({ map }) => {
    const [first, after] = map!
    const end = lineStarts[after]
    return { start: lineStarts[first]!, end: end === undefined ? text.length : end - (text[end - 2] === '\r' ? 2 : 1) }
  })
}

/** Fenced and indented code. Which lines belong to it depends on the lists and quotes around them. */
export function findBlockCodeRanges(text: string): Range[] {
  return /```|~~~| {4}|\t/.test(text) ? findBlocks(text, ['fence', 'code_block']) : []
}

/** Lines such as `[name]: address`. */
export function findLinkDefinitionRanges(text: string): Range[] {
  return text.includes(']:') ? findBlocks(text, ['reference_definition']) : []
}
