import type { Editor } from '@tiptap/core'

/** Where the caret goes after a repair, as far as the repaired text reaches. */
export interface PreferredSelection {
  from: number
  to: number
}

/** Gives items without a paragraph one, so that they can hold the caret. Answers whether anything was repaired. */
// placeholder: nothing is repaired yet; texts that were read from Markdown need no repair
export const repairEmptyListItems = (_editor: Editor, _preferred?: PreferredSelection): boolean => false
