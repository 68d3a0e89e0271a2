import type { Editor } from '@tiptap/core'
import { createContentComponent } from '@tiptap/react'
import { useSyncExternalStore } from 'react'

type EditorWithComponents = Editor & { contentComponent?: ReturnType<typeof createContentComponent> }

/**
 * Enables React node views. Must be called before the editor is rendered. Tiptap itself does it only afterwards,
 * and then renders the whole text a second time.
 */
export function allowNodeViews(editor: EditorWithComponents): void {
  editor.contentComponent = createContentComponent()
  // Tiptap computes this list again for every type of node view, although it never changes.
  const { extensionManager } = editor
  Object.defineProperty(extensionManager, 'attributes', { value: extensionManager.attributes })
}

/** Renders the React node views into their places in the text. */
export function NodeViews({ editor }: { editor: EditorWithComponents }) {
  const { subscribe, getSnapshot } = editor.contentComponent!
  return Object.values(useSyncExternalStore(subscribe, getSnapshot))
}
