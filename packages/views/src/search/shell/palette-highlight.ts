import type { PointerEvent } from 'react'
import { createStore } from 'zustand/vanilla'

const ITEM = '[data-qv=palette-item]'

/**
 * Which row Enter chooses. It is held by value: rows that arrive above must not put another one under the highlight. Until somebody
 * moves it, it stays on the first row that can be chosen.
 */
export function createPaletteHighlight(listId: string) {
  const store = createStore(() => ({ value: '' }))
  let isMoved = false

  const rowsOf = (list: HTMLElement) => [...list.querySelectorAll<HTMLElement>(`${ITEM}:not([aria-disabled=true])`)]
  const valueOf = (row: HTMLElement) => row.dataset['value'] ?? ''
  const show = (row: HTMLElement) => {
    store.setState({ value: valueOf(row) })
    row.scrollIntoView({ block: 'nearest' })
  }

  return {
    store,
    idOf: (value: string) => `${listId}-${value}`,

    /** For a new text or another page: nobody has moved anything there yet. */
    restart() {
      isMoved = false
    },
    clear: () => store.setState({ value: '' }),

    followFirst(list: HTMLElement) {
      const [first] = rowsOf(list)
      if (isMoved || !first || valueOf(first) === store.getState().value) return
      list.scrollTop = 0
      show(first)
    },

    /** From the last row it goes on to the first one, and back. */
    move(list: HTMLElement, step: 1 | -1) {
      isMoved = true
      const rows = rowsOf(list)
      if (rows.length === 0) return
      const at = rows.findIndex((row) => valueOf(row) === store.getState().value)
      const next = at < 0 ? (step > 0 ? 0 : rows.length - 1) : (at + step + rows.length) % rows.length
      // With the first row its heading comes back into view.
      if (next === 0) list.scrollTop = 0
      show(rows[next]!)
    },

    point(value: string, { movementX, movementY }: PointerEvent) {
      // Chromium also reports rows that change under a resting pointer.
      if (movementX === 0 && movementY === 0) return
      isMoved = true
      store.setState({ value })
    },

    current: (list: HTMLElement): HTMLElement | undefined =>
      rowsOf(list).find((row) => valueOf(row) === store.getState().value),
  }
}

export type PaletteHighlight = ReturnType<typeof createPaletteHighlight>
