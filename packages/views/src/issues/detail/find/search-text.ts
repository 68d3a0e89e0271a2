const FENCE = /^\s*(`{3,}|~{3,})([^`]*)$/
const TABLE_DELIMITER = /^[\s|:-]+$/
const THEMATIC_BREAK = /^\s*([*_-])(?:\s*\1){2,}\s*$/
const BLOCK_MARKERS = /^\s*(?:(?:#{1,6}|[*+-]|\d{1,9}[).])\s+(?:\[[ x]\]\s+)?|>\s?)*/i

/** Separates text that is rendered as different text nodes, because matches never span two nodes. */
const BREAK = '\n'
const HELD = /\u{E000}(\d+)\u{E001}/gu
const CODE = /(?<![\\`])(`+)([^`]|[^`].*?[^`])\1(?!`)/g
const ADDRESS = String.raw`\((?:[^()\\]|\\.|\([^()]*\))*\)`
const IMAGE = new RegExp(String.raw`!\[[^\]]*\]${ADDRESS}`, 'g')
const LINK = new RegExp(String.raw`(?:!file)?\[([^\]]*)\]${ADDRESS}`, 'g')

const CHARACTER_REFERENCES: Record<string, string> = {
  amp: '&',
  lt: '<',
  gt: '>',
  quot: '"',
  apos: "'",
  nbsp: '\u{A0}',
  '#39': "'",
}

/** The visible text of a line of Markdown. */
export function inlineText(line: string): string {
  const held: string[] = []
  /** Protects literal text from the replacements that follow. */
  const hold = (text: string) => `\u{E000}${held.push(text) - 1}\u{E001}`
  return line
    .replaceAll(CODE, (_, _marks, code: string) => `${BREAK}${hold(code)}${BREAK}`)
    .replaceAll(/\\([!-/:-@[-`{-~])/g, (_, character: string) => hold(character))
    .replaceAll(IMAGE, BREAK)
    .replaceAll(LINK, `${BREAK}$1${BREAK}`)
    .replaceAll(/<(https?:\/\/[^\s>]+)>/gi, `${BREAK}$1${BREAK}`)
    .replaceAll(/<\/?[a-z][^>]*>/gi, BREAK)
    .replaceAll(/\*\*|__|~~|==/g, BREAK)
    .replaceAll(/(^|[^\w*])[*_](?=[^\s*_])/g, `$1${BREAK}`)
    .replaceAll(/([^\s*_])[*_](?=$|[^\w*])/g, `$1${BREAK}`)
    .replaceAll('|', BREAK)
    .replaceAll(/&(amp|lt|gt|quot|apos|nbsp|#39);/g, (_, name: string) => CHARACTER_REFERENCES[name]!)
    .replaceAll(HELD, (_, index: string) => held[Number(index)]!)
}

/** The searchable text of Markdown, without its syntax. The content of code blocks is unchanged. */
export function toSearchText(markdown: string): string {
  const lines: string[] = []
  let fence: string | undefined
  for (const line of markdown.replaceAll(/\r\n?/g, '\n').split('\n')) {
    const [, marks, rest = ''] = FENCE.exec(line) ?? []
    if (fence !== undefined) {
      const isEnd = marks !== undefined && marks[0] === fence[0] && marks.length >= fence.length && rest.trim() === ''
      if (isEnd) fence = undefined
      else lines.push(line)
    } else if (marks) fence = marks
    else {
      const isDelimiter = TABLE_DELIMITER.test(line) && line.includes('-') && line.includes('|')
      if (!isDelimiter && !THEMATIC_BREAK.test(line)) lines.push(inlineText(line.replace(BLOCK_MARKERS, '')))
    }
  }
  return lines.join('\n')
}
