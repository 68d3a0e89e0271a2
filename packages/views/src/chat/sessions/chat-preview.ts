/** The maximum length of the Markdown source that is converted. Rows never show more than that. */
const MAX_SOURCE_LENGTH = 400

const marks: readonly [RegExp, string][] = [
  [/^\s*(`{3,}|~{3,}).*$/gm, ' '],
  [/!?\[((?:\\.|[^\]\\])*)\]\([^)]*\)/g, '$1'],
  [/<\/?[a-z][^>]*>/gi, ' '],
  [/^\s*(?:#{1,6}|>|[-*+]|\d+[.)])\s+(?:\[[ x]\]\s+)?/gim, ' '],
  [/(\*{1,3}|~~|`+|(?<!\w)_{1,3})(?=\S)(.+?)(?<=\S)\1/g, '$2'],
  [/\\([\\`*_{}[\]()#+\-.!>~|])/g, '$1'],
  [/\|[\s|:-]*/g, ' '],
  [/\s+/g, ' '],
]

/**
 * Converts Markdown to a single line of plain text. It uses regular expressions, because parsing the text of every row
 * would be slow.
 */
export const toPreview = (markdown: string): string =>
  marks.reduce((text, [mark, plain]) => text.replace(mark, plain), markdown.slice(0, MAX_SOURCE_LENGTH)).trim()
