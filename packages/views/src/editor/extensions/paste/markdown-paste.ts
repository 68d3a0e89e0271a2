import { Extension, type AnyExtension } from '@tiptap/core'

// placeholder: pasted text is read as Markdown, as HTML, or literally
export function createMarkdownPasteExtension(): AnyExtension {
  return Extension.create({ name: 'markdownPaste' })
}
