import type { NodeViewRenderer } from '@tiptap/core'

/** Draws a table, whose body is what is edited. Controls of its own carry `data-rich-table-chrome`, and the editor leaves them alone. */
// placeholder: a table in its frame with controls
export const TableView: NodeViewRenderer = () => {
  const dom = document.createElement('div')
  dom.className = 'tableWrapper'
  return { dom, contentDOM: dom.appendChild(document.createElement('table')).createTBody() }
}
