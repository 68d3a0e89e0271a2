import { Editor } from '@tiptap/core'
import { onTestFinished } from 'vitest'
import '../editor.css'
import { createEditorExtensions } from '../extensions/index.ts'
import type { EditorExtensionOptions } from '../extensions/options.ts'
import { parseMarkdownChunked } from '../schema/parse-markdown-chunked.ts'
import { writeMarkdown } from '../schema/write.ts'

/** An editor in the page with everything that a host's editor has, gone when the test ends. */
export function mountEditor(markdown: string, options: EditorExtensionOptions = {}) {
  const element = document.createElement('div')
  document.body.append(element)
  const editor = new Editor({
    element,
    injectCSS: false,
    extensions: createEditorExtensions(options),
    content: parseMarkdownChunked(markdown),
  })
  onTestFinished(() => {
    editor.destroy()
    element.remove()
  })
  return { editor, element, markdown: () => writeMarkdown(editor.state.doc) }
}
