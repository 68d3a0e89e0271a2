/** Escapes the text in square brackets of a mention, slash command, file card or link. */
export function escapeMarkdownLabel(label: string): string {
  return label.replace(/[\\[\]]/g, '\\$&')
}

export function unescapeMarkdownLabel(label: string): string {
  return label.replace(/\\([[\]\\()])/g, '$1')
}

const markup =
  /`|\\(?=[!-/:-@[-`{-~]|$)|(?<!\s)\*|\*(?!\s)|(?<![\p{L}\p{N}])_|_(?![\p{L}\p{N}])|<(?=[a-z/!?])|&(?=#?\w+;)|\](?=[([])|(?<=\[)@(?=\s)/giu

/** Matches tildes that could end a strikethrough: after a word, or between punctuation. */
const closingTilde = /[^\s\p{P}\p{S}]~|\S~(?![\p{Script=Latin}\p{N}])/u

/** Whether a text could contain a highlight such as `==this==`. */
function mayHighlight(text: string): boolean {
  const opening = text.search(/==\S/)
  return opening >= 0 && (/^[^]*\S(?===)/.exec(text)?.[0].length ?? 0) >= opening + 3
}

/** Escapes a text for Markdown, with as few backslashes as possible. */
export function escapeMarkdownText(text: string): string {
  let escaped = text.replace(markup, '\\$&')
  if (mayHighlight(text)) escaped = escaped.replace(/(?<==)=/g, '\\=')
  // Without a closing tilde, as in "~5 days (~3 hours)", tildes have no effect and aren't escaped.
  return text.indexOf('~') === text.lastIndexOf('~') || !closingTilde.test(text)
    ? escaped
    : escaped.replaceAll('~', '\\~')
}

/** Escapes the text in square brackets of a link. */
export function escapeLinkText(text: string): string {
  return escapeMarkdownText(text).replace(/\\[^]|[[\]]/g, (found) => (found.length > 1 ? found : `\\${found}`))
}

/** Escapes a URL as the target of a link, in angle brackets if necessary. */
export function markdownDestination(address: string): string {
  const escaped = address.replace(/\\(?=[!-/:-@[-`{-~]|$)|&(?=#?\w+;)/g, '\\$&').replace(/[\r\n]/g, encodeURIComponent)
  const plain = /^(?!<)(?:[^\s()]|\([^\s()]*\))+$/.test(escaped) && !/\p{Cc}/u.test(escaped)
  return plain || !escaped ? escaped : `<${escaped.replace(/[<>]/g, '\\$&')}>`
}

/**
 * Returns the line to write before and after a block of code: three backticks or tildes, or one more than the code has in a row. The
 * block would otherwise end in the middle of the code.
 */
export function fenceOf(code: string, sign: '`' | '~'): string {
  let fence = sign.repeat(3)
  for (const [run] of code.matchAll(new RegExp(`${sign}+`, 'g'))) if (run.length >= fence.length) fence = run + sign
  return fence
}
