import { Extension, type AnyExtension } from '@tiptap/core'

/**
 * `submit` answers whether it took the key; `getEnterAction` gives what plain Enter does instead of breaking the line, if
 * the host has such an action.
 */
// placeholder: Enter and the send shortcut reach the host
export function createSubmitShortcutExtension(
  _submit: () => boolean,
  _getEnterAction?: () => (() => void) | undefined,
): AnyExtension {
  return Extension.create({ name: 'submitShortcut', priority: 100 })
}
