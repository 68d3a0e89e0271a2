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

/** 0 clears the value, and the values count from 1. */
export const rowByDigit = (rows: readonly HTMLElement[], digit: number): HTMLElement | undefined =>
  digit === 0 ? rows.find(isEmptyItem) : rows.filter((row) => !isEmptyItem(row))[digit - 1]

/** The next row below that begins with it, or the first one. */
export function rowByLetter(rows: readonly HTMLElement[], from: HTMLElement, letter: string): HTMLElement | undefined {
  const below = rows.indexOf(from) + 1
  const isMeant = ({ textContent }: HTMLElement) =>
    textContent.trim().toLocaleLowerCase().startsWith(letter.toLocaleLowerCase())
  return [...rows.slice(below), ...rows.slice(0, below)].find(isMeant)
}
