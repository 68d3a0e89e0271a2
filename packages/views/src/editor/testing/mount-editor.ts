import { Editor, type AnyExtension } from '@tiptap/core'
import { onTestFinished } from 'vitest'
import '../editor.css'
import { createEditorExtensions, EDITOR_OPTIONS } from '../extensions/index.ts'
import type { EditorExtensionOptions } from '../extensions/options.ts'
import { parseMarkdownChunked } from '../schema/parse-markdown-chunked.ts'
import { writeMarkdown } from '../schema/write.ts'

/**
 * Mounts an editor with all extensions and removes it when the test ends. `instead` replaces the extension with the same name.
 */
export function mountEditor(markdown: string, options: EditorExtensionOptions = {}, instead?: AnyExtension) {
  const element = document.createElement('div')
  document.body.append(element)
  const editor = new Editor({
    element,
    ...EDITOR_OPTIONS,
    extensions: createEditorExtensions(options).map((piece) => (piece.name === instead?.name ? instead : piece)),
    content: parseMarkdownChunked(markdown),
  })
  onTestFinished(() => {
    editor.destroy()
    element.remove()
  })
  return { editor, element, markdown: () => writeMarkdown(editor.state.doc) }
}
