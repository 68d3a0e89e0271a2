import { InputRule, type AnyExtension, type NodeViewRenderer } from '@tiptap/core'
import { isInTable } from '@tiptap/pm/tables'
import { TableSchema } from '../../schema/table.ts'
import { TableView } from './table-view.ts'

const isOnControls = ({ target }: Event) =>
  target instanceof Element && target.closest('[data-rich-table-chrome]') !== null

/** Typing "---" creates a horizontal rule elsewhere. In a cell it must stay text, because a rule would split the table. */
const createDashesRule = () =>
  new InputRule({
    find: /^(?:---|—-|___ |\*\*\* )$/,
    handler: ({ state, range: { from, to }, match: [typed] }) =>
      isInTable(state) ? void state.tr.insertText(typed.replace('—', '--'), from, to) : null,
  })

export const createTableExtension = (draw: NodeViewRenderer = TableView): AnyExtension =>
  TableSchema.extend({
    addInputRules: () => [createDashesRule()],
    addNodeView: () => (props) => Object.assign(draw(props), { stopEvent: isOnControls }),
  })
