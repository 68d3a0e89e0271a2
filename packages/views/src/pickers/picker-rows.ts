/** Rows are looked up in the DOM, so that callers can nest them in any markup. */
export const ITEM_SELECTOR = 'button[data-picker-item]:not(:disabled)'
/** Marks the row that clears the value. A search never highlights it. */
export const EMPTY_ITEM_ATTR = 'data-picker-empty'
/** The background of the row that the keyboard has highlighted. */
export const HIGHLIGHT_CLASS = 'bg-accent'

export const rowsIn = (list: Element | null): HTMLElement[] => [
  ...(list?.querySelectorAll<HTMLElement>(ITEM_SELECTOR) ?? []),
]

export const isEmptyItem = (row: Element): boolean => row.hasAttribute(EMPTY_ITEM_ATTR)

/** The next row down or up, wrapping at the ends. If `from` is null: the first row for down, the last for up. */
export function neighbourOf(rows: HTMLElement[], from: HTMLElement | null, step: 1 | -1): HTMLElement | undefined {
  const at = from ? rows.indexOf(from) : -1
  return step === 1 ? rows[(at + 1) % rows.length] : rows.at(at === -1 ? -1 : at - 1)
}
