import type { NodeViewRenderer } from '@tiptap/core'
import { componentView, limitedView } from './component-view.ts'
import { RichTableView } from './rich-table-view.tsx'

const plainTable: NodeViewRenderer = () => {
  const dom = document.createElement('div')
  dom.className = 'tableWrapper'
  return { dom, contentDOM: dom.appendChild(document.createElement('table')).createTBody() }
}

/** Renders a table whose body is editable. Controls marked with `data-rich-table-chrome` are ignored by the editor. */
export const TableView: NodeViewRenderer = limitedView(
  200,
  componentView(RichTableView, plainTable, { contentDOMElementTag: 'tbody' }),
  plainTable,
)
