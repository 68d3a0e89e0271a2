import type { Node } from '@tiptap/pm/model'

/**
 * The HTML of a paragraph that is a comment or belongs to a collapsible part. It is text in the editor, which has no node for
 * it, but must go on working for readers. All other HTML is written so that readers see what its writer saw.
 */
export function keptHtml(paragraph: Node): string | undefined {
  const { firstChild, children, content } = paragraph
  if (!firstChild?.text?.startsWith('<') || children.some(({ marks }) => marks.length > 0)) return undefined
  const html = paragraph
    .textBetween(0, content.size, '', ({ type }) => (type.name === 'hardBreak' ? '\n' : '\0'))
    .trim()
  const isKept = /^<!--(?:(?!-->)[^])*-->$/.test(html) || /^<\/?(?:details|summary)\b(?![^]*\n\s*\n)/i.test(html)
  return isKept && !html.includes('\0') ? html.replace(/[ \t]*\n[ \t]*/g, '\n') : undefined
}
