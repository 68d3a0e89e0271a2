/**
 * Whether an editor that was replaced may take the focus back. The person may have focused something else meanwhile. The scroll
 * container around the text doesn't count, because a page focuses it when nothing else has the focus.
 */
export const isFocusFree = (editor: Element): boolean => document.activeElement?.contains(editor) === true
