import { Extension } from '@tiptap/core'
import { closeHistory } from '@tiptap/pm/history'
import { Plugin } from '@tiptap/pm/state'
import type { EditorView } from '@tiptap/pm/view'
import { yUndoPluginKey } from '@tiptap/y-tiptap'

/** Begins a new undo step: what changes from now on is undone separately from what came before. */
function endUndoStep(view: EditorView): void {
  if (view.isDestroyed) return
  const shared = yUndoPluginKey.getState(view.state)
  if (shared) shared.undoManager.stopCapturing()
  else view.dispatch(closeHistory(view.state.tr))
}

/** Undoes a paste alone, without what was typed right before or after it. */
export const PasteUndoStep = Extension.create({
  name: 'pasteUndoStep',
  addProseMirrorPlugins: () => [
    new Plugin({
      props: {
        handleDOMEvents: {
          paste(view) {
            endUndoStep(view)
            // Runs after ProseMirror has inserted the pasted text.
            queueMicrotask(() => endUndoStep(view))
            return false
          },
        },
      },
    }),
  ],
})
