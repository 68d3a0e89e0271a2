/** Rows are found in the page, so that callers may nest them as they like. */
export const ITEM_SELECTOR = 'button[data-picker-item]:not(:disabled)'
/** Marks the row that clears the value. Typing never leads to it. */
export const EMPTY_ITEM_ATTR = 'data-picker-empty'
/** The keyboard's mark. */
export const HIGHLIGHT_CLASS = 'bg-accent'

export const rowsIn = (list: Element | null): HTMLElement[] => [
  ...(list?.querySelectorAll<HTMLElement>(ITEM_SELECTOR) ?? []),
]

export const isEmptyItem = (row: Element): boolean => row.hasAttribute(EMPTY_ITEM_ATTR)

/** The next row down or up, around the ends. Without one to start from: the first, or the last. */
export function neighbourOf(rows: HTMLElement[], from: HTMLElement | null, step: 1 | -1): HTMLElement | undefined {
  const at = from ? rows.indexOf(from) : -1
  return step === 1 ? rows[(at + 1) % rows.length] : rows.at(at === -1 ? -1 : at - 1)
}
