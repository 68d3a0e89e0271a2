import { Extension } from '@tiptap/core'
import { Plugin, TextSelection } from '@tiptap/pm/state'
import type { EditorView } from '@tiptap/pm/view'
import { ySyncPluginKey } from '@tiptap/y-tiptap'
import type { Doc } from 'yjs'
import { keepComposition } from './keep-composition.ts'

/** Updates the editor's selection from the DOM. The browser reports changes of the DOM selection only later. */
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
    // The DOM selection is outside the text.
  }
}

/**
 * Makes sure that the editor knows the current DOM selection before a change by another user is applied. After the
 * change, the editor restores the selection that it knows, which could otherwise undo a click or an arrow key. Also keeps
 * the composition of an input method during the change.
 */
export const CollaborationSelectionSync = Extension.create<{
  document: Doc | null
  onView: (view: EditorView) => void
}>({
  name: 'collaborationSelectionSync',
  // Must run before the binding to the shared document, which saves the selection in the same event.
  priority: 1001,
  addOptions: () => ({ document: null, onView: () => {} }),
  addProseMirrorPlugins() {
    const { document, onView } = this.options
    if (!document) return []
    return [
      new Plugin({
        view: (view) => {
          onView(view)
          let release = () => {}
          const before = () => {
            // Yjs has no public property for the current transaction.
            // oxlint-disable-next-line no-underscore-dangle
            if (document._transaction?.local) return
            readDOMSelection(view)
            release = keepComposition(view)
          }
          // The binding looks for the caret's line by its text, which would find another empty one. Without the old position,
          // it only uses the lasting one, which is right.
          const beforeEach = () => {
            const saved = ySyncPluginKey.getState(view.state)?.binding.beforeTransactionSelection
            if (saved && view.state.selection.$head.parent.content.size === 0) saved.absAnchor = saved.absHead = -1
          }
          const after = () => release()
          document.on('beforeAllTransactions', before)
          document.on('beforeTransaction', beforeEach)
          document.on('afterAllTransactions', after)
          return {
            destroy: () => {
              document.off('beforeAllTransactions', before)
              document.off('beforeTransaction', beforeEach)
              document.off('afterAllTransactions', after)
            },
          }
        },
      }),
    ]
  },
})
