/** For the part in square brackets of a mention, a slash command, a file card or a title's link. */
export function escapeMarkdownLabel(label: string): string {
  return label.replace(/[\\[\]]/g, '\\$&')
}

export function unescapeMarkdownLabel(label: string): string {
  return label.replace(/\\([[\]\\()])/g, '$1')
}

const markup =
  /`|\\(?=[!-/:-@[-`{-~]|$)|(?<!\s)\*|\*(?!\s)|(?<![\p{L}\p{N}])_|_(?![\p{L}\p{N}])|<(?=[a-z/!?])|&(?=#?\w+;)|\](?=[([])|(?<=\[)@(?=\s)/giu

/** Whether a highlight such as `==this==` could begin and end in a text. */
function mayHighlight(text: string): boolean {
  const opening = text.search(/==\S/)
  return opening >= 0 && (/^[^]*\S(?===)/.exec(text)?.[0].length ?? 0) >= opening + 3
}

/** Text as Markdown that reads back as the same text, with no more backslashes than it needs. */
export function escapeMarkdownText(text: string): string {
  let escaped = text.replace(markup, '\\$&')
  if (mayHighlight(text)) escaped = escaped.replace(/(?<==)=/g, '\\=')
  // One alone strikes nothing: "~5 days".
  return text.indexOf('~') === text.lastIndexOf('~') ? escaped : escaped.replaceAll('~', '\\~')
}

/** The same between the square brackets of a link. */
export function escapeLinkText(text: string): string {
  return escapeMarkdownText(text).replace(/\\[^]|[[\]]/g, (found) => (found.length > 1 ? found : `\\${found}`))
}

/** An address as a link's target: in angle brackets where it would not hold together otherwise. */
export function markdownDestination(address: string): string {
  const escaped = address.replace(/\\(?=[!-/:-@[-`{-~]|$)|&(?=#?\w+;)/g, '\\$&').replace(/[\r\n]/g, encodeURIComponent)
  const plain = /^(?!<)(?:[^\s()]|\([^\s()]*\))+$/.test(escaped) && !/\p{Cc}/u.test(escaped)
  return plain || !escaped ? escaped : `<${escaped.replace(/[<>]/g, '\\$&')}>`
}
