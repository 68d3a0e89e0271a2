import { Fragment, Slice, type Node, type Schema } from '@tiptap/pm/model'
import { textSlice } from './text-slice.ts'

// Table cells can only contain text and images. Pasting any other block would split the table.

function linesOf(block: Node, schema: Schema): readonly Node[] {
  const { type, attrs, content } = block
  const line = (inline: Fragment | Node) => [schema.nodes['paragraph']!.create(null, inline)]
  if (type.name === 'image') return [block]
  if (type.name === 'codeBlock') return textSlice(schema, block.textContent).content.content
  if (type.name === 'blockMath') return line(schema.text(`$${attrs['expression']}$`.replaceAll('\n', ' ')))
  if (type.name === 'fileCard')
    return line(schema.text(attrs['filename'] || 'file', [schema.mark('link', { href: attrs['href'] })]))
  return block.isTextblock ? line(content) : block.children.flatMap((child) => linesOf(child, schema))
}

/** Converts pasted blocks to content that a cell can hold. */
export function fitIntoCell(slice: Slice, schema: Schema): Slice {
  if (slice.content.firstChild?.isInline) return slice
  return Slice.maxOpen(Fragment.from(slice.content.content.flatMap((block) => linesOf(block, schema))))
}

const blocksInCells = ':is(td, th) :is(ul, ol, li, h1, h2, h3, h4, h5, h6, pre, blockquote, hr, table, tr, td, th)'

/** Replaces lists, headings and code in the cells of pasted tables by plain lines. A single cell is pasted without its table. */
export function flattenCells(copied: HTMLElement): void {
  for (const table of copied.querySelectorAll('table')) {
    const [cell, ...others] = table.querySelectorAll('td, th')
    if (cell && others.length === 0) table.replaceWith(...cell.childNodes)
  }
  for (const block of copied.querySelectorAll(blocksInCells)) {
    const lines = document.createElement('div')
    if (block.matches('pre')) lines.innerText = block.textContent.trimEnd()
    else lines.append(...block.childNodes)
    block.replaceWith(lines)
  }
}
