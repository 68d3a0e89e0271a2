import type { Editor } from '@tiptap/core'
import { createContentComponent } from '@tiptap/react'
import { useSyncExternalStore } from 'react'

type EditorWithComponents = Editor & { contentComponent?: ReturnType<typeof createContentComponent> }

/**
 * Lets blocks and chips of a text be components. To be called before the editor is drawn: the framework does it only afterwards,
 * and then draws the whole text a second time.
 */
export function allowNodeViews(editor: EditorWithComponents): void {
  editor.contentComponent = createContentComponent()
  // The framework works these out from all extensions anew for each kind of node view, though they never change.
  const { extensionManager } = editor
  Object.defineProperty(extensionManager, 'attributes', { value: extensionManager.attributes })
}

/** Draws them, each in its place within the text. */
export function NodeViews({ editor }: { editor: EditorWithComponents }) {
  const { subscribe, getSnapshot } = editor.contentComponent!
  return Object.values(useSyncExternalStore(subscribe, getSnapshot))
}
