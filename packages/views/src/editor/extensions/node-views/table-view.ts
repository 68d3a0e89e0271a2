import type { NodeViewRenderer } from '@tiptap/core'
import { componentView } from './component-view.ts'
import { RichTableView } from './rich-table-view.tsx'

const plainTable: NodeViewRenderer = () => {
  const dom = document.createElement('div')
  dom.className = 'tableWrapper'
  return { dom, contentDOM: dom.appendChild(document.createElement('table')).createTBody() }
}

/** Draws a table, whose body is what is edited. Controls of its own carry `data-rich-table-chrome`, and the editor leaves them alone. */
export const TableView: NodeViewRenderer = componentView(RichTableView, plainTable, { contentDOMElementTag: 'tbody' })
