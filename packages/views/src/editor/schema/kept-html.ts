import type { Node } from '@tiptap/pm/model'

/**
 * Returns the HTML of a paragraph that is a comment or part of a `<details>` element. The editor has no nodes for
 * these and shows them as text, but they must keep working for readers. All other HTML is escaped, so that readers
 * see what the author saw.
 */
export function keptHtml(paragraph: Node): string | undefined {
  const { children, content } = paragraph
  if (!children.some(({ text }) => text?.includes('<')) || children.some(({ marks }) => marks.length > 0))
    return undefined
  const html = paragraph
    .textBetween(0, content.size, '', ({ type }) => (type.name === 'hardBreak' ? '\n' : '\0'))
    .trim()
  const isKept = /^<!--(?:(?!-->)[^])*-->$/.test(html) || /^<\/?(?:details|summary)\b(?![^]*\n\s*\n)/i.test(html)
  // Excludes text that would become a file, an image or a line break when it is parsed again.
  return isKept && !/\0|^\s*!file\[|<(?:br|img)\b/im.test(html) ? html.replace(/[^\S\n]*\n[^\S\n]*/g, '\n') : undefined
}
