import { InputRule, type AnyExtension, type Editor, type NodeViewRenderer } from '@tiptap/core'
import { Plugin, Selection } from '@tiptap/pm/state'
import { CellSelection, isInTable } from '@tiptap/pm/tables'
import { TableSchema } from '../../schema/table.ts'
import { blockBesideCaret, type Direction } from '../code-block/previewed-block.ts'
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

/**
 * Makes Backspace below a table, and Delete above it, move the caret into the nearest cell. ProseMirror would select all
 * cells, and the next typed letter would empty them.
 */
function enterTable({ state, view }: Editor, direction: Direction): boolean {
  const { selection, tr } = state
  const { $head } = selection
  const beside = blockBesideCaret(selection, direction)
  if (beside?.block.type.name !== 'table') return false
  if ($head.parent.childCount === 0) tr.delete($head.before(), $head.after())
  const $edge = tr.doc.resolve(tr.mapping.map(beside.$cut.pos))
  view.dispatch(tr.setSelection(Selection.near($edge, direction)).scrollIntoView())
  return true
}

const createSelectionPlugin = () =>
  new Plugin({
    // Cut cells stay selected, so that pasting puts them back into their places.
    appendTransaction: ([first], { selection }, { doc, tr }) =>
      first?.getMeta('uiEvent') === 'cut' && selection instanceof CellSelection
        ? tr.setSelection(selection.map(doc, first.mapping))
        : null,
    props: {
      handleDOMEvents: {
        // Dragging from selected cells selects others. The browser would move the content of the selected cells instead.
        dragstart: ({ state }, event) => {
          if (!(state.selection instanceof CellSelection)) return false
          event.preventDefault()
          // ProseMirror ends the selection of cells when this event reaches the document.
          event.stopPropagation()
          return true
        },
      },
    },
  })

export const createTableExtension = (draw: NodeViewRenderer = TableView): AnyExtension =>
  TableSchema.extend({
    addInputRules: () => [createDashesRule()],
    addProseMirrorPlugins() {
      return [...(this.parent?.() ?? []), createSelectionPlugin()]
    },
    addKeyboardShortcuts() {
      const base = this.parent?.() ?? {}
      return {
        ...base,
        Backspace: (key) => base['Backspace']?.(key) || enterTable(key.editor, -1),
        Delete: (key) => base['Delete']?.(key) || enterTable(key.editor, 1),
      }
    },
    addNodeView: () => (props) => Object.assign(draw(props), { stopEvent: isOnControls }),
  })
