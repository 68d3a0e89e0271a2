import { createShortcutChord, isPlainShortcut } from '@quorvel/core/shortcuts/shortcut-chord.ts'
import { shortcutMatchesEvent } from '@quorvel/core/shortcuts/shortcut-event.ts'
import { getShortcut } from '@quorvel/core/shortcuts/shortcut-store.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { Extension, type AnyExtension } from '@tiptap/core'
import { Plugin, PluginKey } from '@tiptap/pm/state'
import type { EditorView } from '@tiptap/pm/view'

const enter = createShortcutChord('Enter')
const newLine = createShortcutChord('Enter', { shift: true })
const primaryEnter = createShortcutChord('Enter', { primary: true })

/** While an input method is composing, Enter confirms its word and must not be handled. */
const isComposing = (view: EditorView, event: KeyboardEvent) => view.composing || isImeComposing(event)

/**
 * Passes Enter and the submit shortcut to the host. `submit` returns whether it has handled the key.
 * `getEnterAction` returns what plain Enter does instead of inserting a line break, if the host has defined that.
 */
export function createSubmitShortcutExtension(
  submit: () => boolean,
  getEnterAction?: () => (() => void) | undefined,
): AnyExtension {
  let isReplaying = false

  /** Runs the default action of Enter at the caret: a new paragraph, list item or line of code. */
  function replayEnter(view: EditorView): boolean {
    isReplaying = true
    try {
      const event = new KeyboardEvent('keydown', { key: 'Enter' })
      return view.someProp('handleKeyDown', (handle) => handle(view, event)) ?? false
    } finally {
      isReplaying = false
    }
  }

  function handleKeyDown(view: EditorView, event: KeyboardEvent): boolean {
    if (isReplaying || isComposing(view, event)) return false
    const enterAction = getEnterAction?.()
    if (enterAction) {
      if (event.repeat) return false
      if (shortcutMatchesEvent(primaryEnter, event)) return submit()
      if (!shortcutMatchesEvent(enter, event)) return false
      enterAction()
      return true
    }
    const send = getShortcut('send')
    // If Enter submits, Shift+Enter inserts new paragraphs and list items instead.
    if (send && isPlainShortcut(send, 'Enter') && shortcutMatchesEvent(newLine, event)) return replayEnter(view)
    return shortcutMatchesEvent(send, event) && submit()
  }

  return Extension.create({
    name: 'submitShortcut',
    priority: 100,
    addProseMirrorPlugins: () => [new Plugin({ key: new PluginKey('submitShortcut'), props: { handleKeyDown } })],
  })
}
