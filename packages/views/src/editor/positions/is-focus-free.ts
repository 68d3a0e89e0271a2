import { isTypingAhead } from '@quorvel/ui/lib/type-ahead.ts'

/**
 * Whether an editor that was replaced may take the focus back. The person may have focused something else meanwhile. The scroll
 * container around the text doesn't count, because a page focuses it when nothing else has the focus.
 */
export const isFocusFree = (editor: Element): boolean =>
  isTypingAhead() || document.activeElement?.contains(editor) === true
