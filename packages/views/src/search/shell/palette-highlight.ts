import type { PointerEvent } from 'react'
import { createStore } from 'zustand/vanilla'
import { followScroll } from '../../pickers/long-list.tsx'

const ITEM = '[data-qv=palette-item]'
/** The value of the row that creates an issue from the query. It is also there if nothing was found. */
export const HAND_TO_AGENT = 'hand-to-agent'

/**
 * Tracks the highlighted row, which Enter selects. Stores its value instead of its index, so that new rows above it
 * don't change the selection. Highlights the first row until the user moves the highlight.
 */
export function createPaletteHighlight(listId: string) {
  const store = createStore(() => ({ value: '' }))
  /** Callbacks that make long lists render their visible rows. */
  const followers = new Set<() => void>()
  let isMoved = false
  /** Whether the list was last scrolled with the wheel, and not by keys. */
  let isWheeled = false
  /** Set when Enter was pressed while the first result was loading. Dispatched on that result as soon as it appears. */
  let earlyClick: MouseEvent | undefined

  // Results of an earlier text are disabled until those of the current one have loaded.
  const isLoading = (row: HTMLElement) => row.ariaDisabled === 'true'
  const rowsOf = (list: HTMLElement) => [...list.querySelectorAll<HTMLElement>(ITEM)].filter((row) => !isLoading(row))
  const valueOf = (row: HTMLElement) => row.dataset['value'] ?? ''
  const show = (row: HTMLElement) => {
    store.setState({ value: valueOf(row) })
    row.scrollIntoView({ block: 'nearest' })
  }

  return {
    store,
    followers,
    idOf: (value: string) => `${listId}-${value}`,

    /** Call it when the user types, so that the first results are rendered and visible. */
    scrollToTop(list: HTMLElement | null) {
      list?.scrollTo({ top: 0 })
      for (const follow of followers) follow()
    },

    /** Call it when the query or the page changes, to highlight the first row again. */
    restart() {
      isMoved = false
      isWheeled = false
      earlyClick = undefined
    },
    clear: () => store.setState({ value: '' }),

    followFirst(list: HTMLElement) {
      const first = list.querySelector<HTMLElement>(ITEM)
      if (isMoved || !first) return
      const { value } = store.getState()
      // Scrolling changes which rows a long list renders. The list must not jump back to its top then.
      if (value && first.getBoundingClientRect().bottom < list.getBoundingClientRect().top) return
      if (valueOf(first) !== value) {
        list.scrollTop = 0
        show(first)
      }
      // The early Enter only opens search results. If nothing was found, the first row offers to create an issue.
      if (!earlyClick || isLoading(first) || valueOf(first) === HAND_TO_AGENT) return
      const click = earlyClick
      earlyClick = undefined
      first.dispatchEvent(click)
    },

    /** Moves the highlight by one row. Wraps around at both ends. */
    move(list: HTMLElement, step: 1 | -1) {
      isMoved = true
      isWheeled = false
      const rows = rowsOf(list)
      const at = rows.findIndex((row) => valueOf(row) === store.getState().value)
      let next = at < 0 ? undefined : rows[at + step]
      if (!next) {
        list.scrollTop = step > 0 ? 0 : list.scrollHeight
        followScroll(followers)
        next = rowsOf(list).at(step > 0 ? 0 : -1)
      }
      if (!next) return
      // Also show the heading above the first row.
      if (next === rows[0]) list.scrollTop = 0
      show(next)
      followScroll(followers)
    },

    wheel: () => void (isWheeled = true),

    /** Highlights the row under the pointer after scrolling by wheel, because the highlighted one may be out of view. */
    enter(value: string) {
      if (!isWheeled) return
      isMoved = true
      store.setState({ value })
    },

    point(value: string, { movementX, movementY }: PointerEvent) {
      // Chromium also fires pointer events when a row appears under a resting pointer. Ignore those.
      if (movementX === 0 && movementY === 0) return
      isMoved = true
      store.setState({ value })
    },

    /**
     * Clicks the highlighted row. While the results are loading, waits for the first one, so that fast typing needs no
     * second Enter.
     */
    select(list: HTMLElement, click: MouseEvent) {
      const row = rowsOf(list).find((each) => valueOf(each) === store.getState().value)
      if (row) row.dispatchEvent(click)
      else earlyClick = click
    },
  }
}

export type PaletteHighlight = ReturnType<typeof createPaletteHighlight>
