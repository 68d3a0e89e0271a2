import { Extension, type AnyExtension } from '@tiptap/core'

// placeholder: a key that takes the focus out of the editor
export function createBlurShortcutExtension(): AnyExtension {
  return Extension.create({ name: 'blurShortcut' })
}
