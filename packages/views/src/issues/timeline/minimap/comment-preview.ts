const TITLE_LIMIT = 90

/** Truncates a title without splitting a surrogate pair. */
export const clipTitle = (text: string): string =>
  text.length <= TITLE_LIMIT ? text : `${text.slice(0, TITLE_LIMIT - 1).replace(/[\uD800-\uDBFF]$/, '')}…`

const flattenLine = (line: string) =>
  line
    .replaceAll(/!?\[([^\]]*)\]\([^)]*\)/g, '$1')
    .replace(/^\s*(?:[-+*]|\d+[.)])\s+/, '')
    .replaceAll(/[#*`>~]/g, '')
    .replaceAll(/\s+/g, ' ')
    .trim()

/** The first line of a comment as plain text. Undefined for one that consists of code or images. */
export function commentPreview(markdown: string): { title: string | undefined } {
  for (const line of markdown.replaceAll(/```[\s\S]*?```/g, ' ').split(/\r?\n/)) {
    const title = flattenLine(line)
    if (title) return { title: clipTitle(title) }
  }
  return { title: undefined }
}
