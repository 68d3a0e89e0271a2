import { Extension } from '@tiptap/core'
import { Plugin, TextSelection } from '@tiptap/pm/state'
import type { EditorView } from '@tiptap/pm/view'
import type { Doc } from 'yjs'

/** Takes over the selection that the page shows, which the editor learns of only when the page next reports it. */
export function readDOMSelection(view: EditorView): void {
  const { state } = view
  if (view.composing || !view.hasFocus() || !(state.selection instanceof TextSelection)) return
  const { anchorNode, anchorOffset, focusNode, focusOffset } = view.dom.ownerDocument.getSelection() ?? {}
  if (!anchorNode || !focusNode || !view.dom.contains(anchorNode)) return
  try {
    const selection = TextSelection.between(
      state.doc.resolve(view.posAtDOM(anchorNode, anchorOffset ?? 0)),
      state.doc.resolve(view.posAtDOM(focusNode, focusOffset ?? 0)),
    )
    if (!selection.eq(state.selection)) view.dispatch(state.tr.setSelection(selection))
  } catch {
    // A place that the text doesn't know, such as one outside it.
  }
}

/**
 * Others' changes put back the selection that the editor knew before them. If that is an older one than the page shows, a click
 * or an arrow key would be undone while others type.
 */
export const CollaborationSelectionSync = Extension.create<{ document: Doc | null }>({
  name: 'collaborationSelectionSync',
  // Before the binding, which remembers the selection at the same moment.
  priority: 1001,
  addOptions: () => ({ document: null }),
  addProseMirrorPlugins() {
    const { document } = this.options
    if (!document) return []
    return [
      new Plugin({
        view: (view) => {
          const read = () => {
            // Known at this moment under no other name.
            // oxlint-disable-next-line no-underscore-dangle
            if (!document._transaction?.local) readDOMSelection(view)
          }
          document.on('beforeAllTransactions', read)
          return { destroy: () => document.off('beforeAllTransactions', read) }
        },
      }),
    ]
  },
})
