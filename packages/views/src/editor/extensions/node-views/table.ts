import type { AnyExtension, NodeViewRenderer } from '@tiptap/core'
import { TableSchema } from '../../schema/table.ts'
import { TableView } from './table-view.ts'

const isOnControls = ({ target }: Event) =>
  target instanceof Element && target.closest('[data-rich-table-chrome]') !== null

export const createTableExtension = (draw: NodeViewRenderer = TableView): AnyExtension =>
  TableSchema.extend({ addNodeView: () => (props) => Object.assign(draw(props), { stopEvent: isOnControls }) })
