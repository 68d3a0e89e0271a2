import { withoutDirectionMarks } from './direction-marks.ts'

/** Rows and cards never show more of a text than this. */
const EXCERPT_LENGTH = 400

const HELD = /\u{E000}(\d+)\u{E001}/gu

const CHARACTER_REFERENCES: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', nbsp: ' ', '#39': "'" }

const replacements: readonly [RegExp, string][] = [
  [/<!--[^]*?(?:-->|$)/g, ''],
  [/<((?:https?:\/\/|mailto:)[^\s>]+)>/gi, '$1'],
  [/<\/?[a-z][^>]*>/gi, ' '],
  // The excerpt of a search result can start or end within a link.
  [/^\.{3}[^\s()]*[\d/][^\s()]*\)\s*/, '...'],
  [/^(\.{3}[^\][()]*)\]\([^()]*\)/, '$1'],
  [/!(?:file)?\[([^\]]*)\](?:\((?:[^()]|\([^()]*\))*\)|\(\S*$)/g, '$1'],
  [/\[([^\]]*)\](?:\((?:[^()]|\([^()]*\))*\)|\(\S*$)/g, '$1'],
  // A text that was cut off can end within the name of a link, such as "see [Photos are lo".
  [/(?<!\w)(?:!(?:file)?)?\[(?=\S)([^\][()]+)$/, '$1'],
  [/^[ \t]*(?:(?:#{1,6}|[-*+]|\d{1,9}[.)])[ \t]+(?:\[[ x]\][ \t]+)?|>[ \t]?)+/gim, ''],
  [/^[ \t]*([-*_])(?:[ \t]*\1){2,}[ \t]*$/gm, ''],
  [/(\*{1,3}|~~|==|(?<!\w)_{1,3})(?=\S)(.+?)(?<=\S)\1/g, '$2'],
  [/(?<!\w)\*\*(?=\S)|(?<=\S)\*\*(?!\w)/g, ''],
  [/\|[ \t|:-]*/g, ' '],
]

/**
 * Converts the start of a Markdown text to plain text with its line breaks. It uses regular expressions, because
 * parsing the text of every row of a list would be slow.
 */
export function toPlainText(markdown: string, maxLength = EXCERPT_LENGTH): string {
  const held: string[] = []
  /** Protects literal text from the replacements that follow. */
  const hold = (text: string) => `\u{E000}${held.push(text) - 1}\u{E001}`
  /** Protected text can contain other protected text, such as code within a formula. */
  const release = (text: string): string => text.replaceAll(HELD, (_, index: string) => release(held[Number(index)]!))
  const literal = withoutDirectionMarks(markdown.slice(0, maxLength))
    .replaceAll(/[\u{E000}\u{E001}]/gu, '')
    .replaceAll(/^[ \t]*(`{3,}|~{3,}).*\n?([^]*?)(?:^[ \t]*\1.*$|(?![^]))/gm, (_, _fence, code: string) => hold(code))
    .replaceAll(/(?<![\\`])(`+)([^`]|[^`].*?[^`])\1(?!`)/g, (_, _marks, code: string) => hold(code))
    // Two prices or variables, as in "from $5 to $10" or "$HOME/$USER", aren't a formula.
    .replaceAll(/(?<![\\$])(?:\$\$([^$]+)\$\$|\$(?![\s$])([^$\n]*[^\s$])\$(?![\w$({@#]))/g, (_, block, inline) =>
      hold(block ?? inline),
    )
    .replaceAll(/\\([!-/:-@[-`{-~])/g, (_, character: string) => hold(character))
  const plainText = replacements
    .reduce((text, [mark, plain]) => text.replace(mark, plain), literal)
    .replaceAll(/&(amp|lt|gt|quot|nbsp|#39);/g, (_, name: string) => CHARACTER_REFERENCES[name]!)
  return release(plainText)
    .replaceAll(/\s*\n\s*/g, '\n')
    .trim()
}

/** Converts the start of a Markdown text to a single line of plain text. */
export const toPlainLine = (markdown: string): string => toPlainText(markdown).replaceAll(/\s+/g, ' ')
