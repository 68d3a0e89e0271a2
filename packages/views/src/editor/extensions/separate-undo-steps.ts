import { Extension } from '@tiptap/core'
import { closeHistory } from '@tiptap/pm/history'
import { Plugin } from '@tiptap/pm/state'
import type { EditorView } from '@tiptap/pm/view'
import { yUndoPluginKey } from '@tiptap/y-tiptap'

/**
 * Makes an undo step of each paste, cut, drop and deleted word. Changes that follow each other within half a second are one step, so undo
 * would otherwise also take back the sentence that was typed right before.
 */
export const SeparateUndoSteps = Extension.create({
  name: 'separateUndoSteps',
  addProseMirrorPlugins() {
    let wasTyping = true
    const beginStep = (view: EditorView, event: Event) => {
      const isTyping = event instanceof InputEvent && !event.inputType.startsWith('deleteWord')
      if (!isTyping || !wasTyping) {
        const shared = yUndoPluginKey.getState(view.state)
        if (shared) shared.undoManager.stopCapturing()
        else view.dispatch(closeHistory(view.state.tr))
      }
      wasTyping = isTyping
      return false
    }
    return [
      new Plugin({
        props: { handleDOMEvents: { paste: beginStep, cut: beginStep, drop: beginStep, beforeinput: beginStep } },
      }),
    ]
  },
})
