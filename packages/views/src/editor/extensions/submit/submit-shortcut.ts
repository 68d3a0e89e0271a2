import { createShortcutChord, isPlainShortcut } from '@quorvel/core/shortcuts/shortcut-chord.ts'
import { shortcutMatchesEvent } from '@quorvel/core/shortcuts/shortcut-event.ts'
import { getShortcut } from '@quorvel/core/shortcuts/shortcut-store.ts'
import { Extension, type AnyExtension } from '@tiptap/core'
import { Plugin, PluginKey } from '@tiptap/pm/state'
import type { EditorView } from '@tiptap/pm/view'

const enter = createShortcutChord('Enter')
const newLine = createShortcutChord('Enter', { shift: true })
const primaryEnter = createShortcutChord('Enter', { primary: true })

/** Enter that ends a composition chooses a word. It is no key of ours. */
const isComposing = (view: EditorView, event: KeyboardEvent) =>
  view.composing || event.isComposing || event.keyCode === 229

/**
 * Has Enter and the keys that send reach the host. `submit` answers whether it took the key; `getEnterAction` gives what plain
 * Enter does instead of breaking the line, if the host has such an action.
 */
export function createSubmitShortcutExtension(
  submit: () => boolean,
  getEnterAction?: () => (() => void) | undefined,
): AnyExtension {
  let isReplaying = false

  /** Does what Enter does in the text around the caret: a new paragraph, a new item, a line of code. */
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
    // Where Enter sends, new lines are left to Shift and Enter.
    if (send && isPlainShortcut(send, 'Enter') && shortcutMatchesEvent(newLine, event)) return replayEnter(view)
    return shortcutMatchesEvent(send, event) && submit()
  }

  return Extension.create({
    name: 'submitShortcut',
    priority: 100,
    addProseMirrorPlugins: () => [new Plugin({ key: new PluginKey('submitShortcut'), props: { handleKeyDown } })],
  })
}
