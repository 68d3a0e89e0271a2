import type { Editor } from '@tiptap/core'
import { liftTarget } from '@tiptap/pm/transform'
import { applyTextBlock } from '../block-menu/apply-text-block.ts'

/**
 * Adds a quote around the selected blocks, or removes it. Tiptap's command does nothing in a list, and takes items out
 * of a quoted list instead of the list out of its quote.
 */
export function toggleQuote(editor: Editor): void {
  editor.view.focus()
  const { selection, tr } = editor.state
  const quoted = selection.$from.blockRange(selection.$to, ({ type }) => type.name === 'blockquote')
  const target = quoted && liftTarget(quoted)
  if (quoted && typeof target === 'number') editor.view.dispatch(tr.lift(quoted, target))
  else if (!editor.commands.toggleBlockquote()) applyTextBlock(editor.chain(), 'blockquote').run()
}
