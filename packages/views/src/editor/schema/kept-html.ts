import type { Node } from '@tiptap/pm/model'

/**
 * The HTML of a paragraph that is a comment or belongs to a collapsible part. It is text in the editor, which has no node for
 * it, but must go on working for readers. All other HTML is written so that readers see what its writer saw.
 */
export function keptHtml(paragraph: Node): string | undefined {
  const { children, content } = paragraph
  if (!children.some(({ text }) => text?.includes('<')) || children.some(({ marks }) => marks.length > 0))
    return undefined
  const html = paragraph
    .textBetween(0, content.size, '', ({ type }) => (type.name === 'hardBreak' ? '\n' : '\0'))
    .trim()
  const isKept = /^<!--(?:(?!-->)[^])*-->$/.test(html) || /^<\/?(?:details|summary)\b(?![^]*\n\s*\n)/i.test(html)
  // What is text here would become a file, a picture or a line break.
  return isKept && !/\0|^\s*!file\[|<(?:br|img)\b/im.test(html) ? html.replace(/[^\S\n]*\n[^\S\n]*/g, '\n') : undefined
}
