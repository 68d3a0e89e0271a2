import type { JSONContent } from '@tiptap/core'
import { readFileCard } from './dialect/block-rules.ts'

const htmlAttribute = (tag: string, name: string): string | null => {
  const pattern = new RegExp(`\\s${name}\\s*=\\s*(?:"([^"]*)"|'([^']*)'|([^\\s"'>]+))`, 'i')
  const [, double, single, bare] = pattern.exec(tag) ?? []
  return (double ?? single ?? bare)?.replaceAll('&quot;', '"').replaceAll('&amp;', '&') ?? null
}

/** The meaning of `<br />`: a new paragraph in a table cell, whose Markdown has only one line, and a line break elsewhere. */
export const paragraphBreak: JSONContent = { type: 'hardBreak' }

/** Returns the node for a tag, if there is one: a line break, or an image as other services write it. */
export function readHtmlNode(tag: string): JSONContent | undefined {
  if (tag === '<br />') return paragraphBreak
  if (/^<br\s*\/?>$/i.test(tag)) return { type: 'hardBreak' }
  const src = /^<img\s/i.test(tag) ? htmlAttribute(tag, 'src') : null
  if (!src) return undefined
  const pixels = (name: string) => Number(/^\d+$/.exec(htmlAttribute(tag, name) ?? '')?.[0]) || null
  const [alt, title] = [htmlAttribute(tag, 'alt'), htmlAttribute(tag, 'title')]
  return { type: 'image', attrs: { src, alt, title, width: pixels('width'), height: pixels('height') } }
}

/** There is no node for HTML blocks. They become text line by line, except for the images and files in them. */
export function readHtmlBlock(html: string): JSONContent[] {
  return html
    .trim()
    .split('\n')
    .flatMap((line, index) => {
      const file = readFileCard(line.trim())
      const nodes = line
        .trim()
        .split(/(<(?:br|img)\b[^>]*>)/i)
        .filter(Boolean)
        .map((part) => readHtmlNode(part) ?? { type: 'text', text: part })
      return [...(index > 0 ? [{ type: 'hardBreak' }] : []), ...(file ? [{ type: 'fileCard', attrs: file }] : nodes)]
    })
}
