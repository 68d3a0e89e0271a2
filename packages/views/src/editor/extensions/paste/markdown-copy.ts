import { Extension, type AnyExtension } from '@tiptap/core'

// placeholder: copied text carries its Markdown
export function createMarkdownCopyExtension(): AnyExtension {
  return Extension.create({ name: 'markdownCopy' })
}
