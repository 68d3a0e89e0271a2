import { findCodeRanges } from '@quorvel/ui/markdown/code-ranges.ts'
import { isEscaped, RangeSet } from '@quorvel/ui/markdown/ranges.ts'
import { shiftedText } from './raise-digits.ts'

/** Longer texts are inserted without parsing, so that pasting doesn't block the page. */
const LARGE_PASTE = 500_000

export interface PasteFacts {
  text: string
  html: string
  hasFiles: boolean
  isInsideCodeBlock: boolean
  /** Whether a code editor says that the text is from a Markdown file. */
  isMarkdownFile?: boolean
}

/** "native" uses ProseMirror's result for the clipboard's HTML. "literal" inserts the text character by character. */
export type PasteClass = 'native' | 'literal' | 'markdown'

export const isFromEditor = (html: string): boolean => html.includes('data-pm-slice')

/** Code editors and terminals copy their text with this style. */
const codeStyle = /white-space:\s*pre(?![-\w])/i

export function classifyPaste({ text, html, hasFiles, isInsideCodeBlock, isMarkdownFile }: PasteFacts): PasteClass {
  if (hasFiles || !text) return 'native'
  if (isInsideCodeBlock) return 'literal'
  if (isFromEditor(html) || hasSemanticRichHtml(html, text)) return 'native'
  if (text.length > LARGE_PASTE || (codeStyle.test(html) && !isMarkdownFile)) return 'literal'
  return isStructuredPlainText(text) ? 'literal' : 'markdown'
}

const markdownLine = /^ {0,3}#{1,6}\s|^\s*(?:[-+*]\s|\d{1,9}[.)]\s|>|```|~~~|\||\$\$|!?\[)/m
const keptLines = /\S[^\S\n]*\n[ \t]+\S|^ \S.*\n\S|\S(?: {3,}|\t+)\S|[\u2500-\u257F]/

/** The start of an indented block in a program or in YAML, or of the changed lines in a diff. Excludes indented lists. */
const codeStart =
  /^(?: {0,3}\S.*[{([]|(?:async |class |def |for |if |try|while |with ).*(?::|;\s*(?:do|then))|[\w-]+:(?=\s+[\w-]+:\s))\r?\n(?: {2}|\t)(?!\s*(?:[-+*]|\d+[.)])\s)|^@@ -\d/m
const fence = /^\s*(?:```|~~~)/m

/** Whether the text depends on its alignment, as in logs, columns, ASCII drawings and program code. */
const isStructuredPlainText = (text: string): boolean =>
  /\n./.test(text) &&
  ((keptLines.test(text) && !markdownLine.test(text)) || (codeStart.test(text) && !fence.test(text)))

const tag =
  /<(?:\/[a-z][a-z\d-]*\s*|[a-z][a-z\d-]*(?:\s+[\w:@.-]+(?:\s*=\s*(?:"[^"]*"|'[^']*'|[^\s"'=<>`]+))?)*\s*\/?)>/gi

/** Returns the HTML tags that Markdown would interpret. Excludes tags in code, and URLs in angle brackets. */
function findRawHtmlTags(text: string): { index: number; tag: string }[] {
  const tags = Array.from(text.matchAll(tag), ({ 0: found, index }) => ({ index, tag: found }))
  if (tags.length === 0) return []
  const code = new RangeSet(findCodeRanges(text))
  return tags.filter(({ index }) => !code.at(index) && !isEscaped(text, index) && !text.startsWith('](', index - 2))
}

export const findRawHtmlTagsOutsideCode = (text: string): string[] => findRawHtmlTags(text).map((found) => found.tag)

/** A table row has only one line, so this tag is how its cells are written with several. */
const isBreakInTable = (text: string, index: number, found: string) =>
  /^<br\s*\/?>$/i.test(found) && /^\s*\|/.test(text.slice(text.lastIndexOf('\n', index) + 1, index))

/** Escapes HTML tags, so that a pasted plain text shows them instead of interpreting them. */
export function escapeRawHtmlTagsOutsideCode(text: string): string {
  let [escaped, end] = ['', 0]
  for (const { index, tag: found } of findRawHtmlTags(text)) {
    if (isBreakInTable(text, index, found)) continue
    escaped += `${text.slice(end, index)}\\`
    end = index
  }
  return escaped + text.slice(end)
}

const commands = String.raw`cat|cd|cp|curl|docker|echo|for \w+ in|git|grep|kill|kubectl|ls|mkdir|mv|printf|rm|scp|ssh|sudo|tar`
const queries = 'SELECT|INSERT|UPDATE|DELETE|CREATE|ALTER|DROP'
/** Matches lines of code, such as "echo `date`", by their first word. Their backticks must not be read as Markdown. */
const codeLine = new RegExp(
  String.raw`^(?:[^\`\n]*\$ )?[ \t]*(?:(?:${commands}|${queries}) |(?:\w+ )?[\w.]+ ?=).*`,
  'gm',
)

const literalSigns = new RegExp(
  [
    /[\\`]|&(?=#?\w+;)/, // "C:\\data", echo `date`, &lt;
    /<(?=[\w.+-]+@)/, // Ada <ada@example.com>
    /(?<!!file)(?<=[\w)\]])\[(?=[^\][\n]*\]\()/, // handlers[type](event)
    /(?<!\w)__(?=\w+__(?!\w))|__(?!\w)(?<=(?<!\w)__\w+__)/, // __init__
    /^\*(?= \*.*\w)/, // * * * * * backup.sh
    /(?<=\S[^\S\n]*\n)--?(?=\s*?$)/, // "--" above the signature of a mail
    /(?<=^\p{L}[^\n]*\n\p{L}[^\n]*\n)(?:-+|=+)(?=\s*?$)/u, // "-----" below two lines of text. Below a single line, it marks a heading
  ]
    .map(({ source }) => source)
    .join('|'),
  'gmu',
)

/** Escapes signs that Markdown would read as formatting, or leave out, although they are literal in a plain text. */
export function escapeLiteralSignsOutsideCode(text: string): string {
  if (text.search(literalSigns) < 0) return text
  const code = new RangeSet(findCodeRanges(text.replace(codeLine, (line) => line.replaceAll('`', ' '))))
  return text.replace(literalSigns, (signs, index: number) => (code.at(index) ? signs : signs.replace(/./g, '\\$&')))
}

/** Adds an empty line between quoted lines and the answer below them, because Markdown would add the answer to the quote. */
export function endQuotesOutsideCode(text: string): string {
  const code = new RangeSet(findCodeRanges(text))
  return text.replace(/^>[^\n]*\n(?=[^\s>])/gm, (line, index: number) => (code.at(index) ? line : `${line}\n`))
}

/**
 * Whether the clipboard's HTML contains the tags of the text as visible text. If not, they were already
 * interpreted where the text was copied.
 */
export function htmlPreservesRawTagsFromPlainText(html: string, text: string): boolean {
  const tags = findRawHtmlTagsOutsideCode(text)
  if (tags.length === 0) return true
  if (typeof DOMParser === 'undefined') return false
  const shown = new DOMParser().parseFromString(html, 'text/html').body.textContent
  return [...new Set(tags)].every((one) => shown.split(one).length - 1 >= tags.filter((other) => other === one).length)
}

/**
 * Formatting that plain text can't express. Excludes "b" elements with a normal font weight, because some applications wrap
 * everything that they copy in one.
 */
const semantic =
  'h1, h2, h3, h4, h5, h6, ul, ol, table, blockquote, hr, img[src], a[href], strong, em, i, s, del, strike, mark, ' +
  `${shiftedText}, ` +
  'b:not([style*="font-weight:normal"], [style*="font-weight: normal"]), pre:has(code, span), code, [style*="mso-list:"]'
const richStyle = /font-weight:\s*(?:bold|[6-9]00)|font-style:\s*italic|text-decoration[^;]*line-through/i

/** Whether the clipboard's HTML has structure or formatting that the text lacks. */
export function hasSemanticRichHtml(html: string, text: string): boolean {
  if (!html.trim() || typeof DOMParser === 'undefined' || !htmlPreservesRawTagsFromPlainText(html, text)) return false
  const { body } = new DOMParser().parseFromString(html, 'text/html')
  if (body.querySelector(semantic)) return true
  // Code editors colour what they copy, and show Markdown characters in bold.
  return [...body.querySelectorAll('[style]')].some(
    (element) => richStyle.test(element.getAttribute('style')!) && !element.closest('[style*="white-space: pre;"]'),
  )
}
