import { useNameMatch } from '@quorvel/core/lib/pinyin.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { focusNamedItem } from '@quorvel/ui/lib/named-item.ts'
import { useLayoutEffect, useRef, useState, type KeyboardEvent, type ReactNode } from 'react'
import { followScroll } from './long-list.tsx'
import { HIGHLIGHT_CLASS, isEmptyItem, neighbourOf, rowsIn } from './picker-rows.ts'

const directions: Partial<Record<string, 1 | -1>> = { ArrowDown: 1, ArrowUp: -1 }

/**
 * Keyboard navigation for a picker's rows. With a search field, the focus stays in the field and a highlight moves instead. The highlight
 * is a class set directly on the DOM elements, so that moving it rerenders no row.
 */
export function usePickerKeys(rows: ReactNode) {
  const list = useRef<HTMLDivElement>(null)
  const field = useRef<HTMLInputElement>(null)
  const highlighted = useRef<HTMLElement>(null)
  // Changes once the pinyin data has loaded, which can add matches after the last keystroke.
  const nameMatch = useNameMatch()
  const lastRender = useRef({ rows, nameMatch })
  const searchChanged = useRef(false)
  /** True from a keystroke in the search field until an arrow key moves the highlight. */
  const highlightFollowsSearch = useRef(false)
  const [followers] = useState(() => new Set<() => void>())

  const highlight = (row: HTMLElement | null | undefined) => {
    const connectedRow = row?.isConnected ? row : null
    highlighted.current = connectedRow
    for (const other of rowsIn(list.current)) other.classList.toggle(HIGHLIGHT_CLASS, other === connectedRow)
    if (connectedRow) field.current?.setAttribute('aria-activedescendant', connectedRow.id)
    else field.current?.removeAttribute('aria-activedescendant')
  }

  // Runs after every render, because React removes the highlight's class when it updates a row's `className`.
  useLayoutEffect(() => {
    const before = lastRender.current
    lastRender.current = { rows, nameMatch }
    const highlightsFirstMatch =
      (before.rows !== rows && searchChanged.current) ||
      (before.nameMatch !== nameMatch && highlightFollowsSearch.current)
    if (highlightsFirstMatch) searchChanged.current = false
    highlight(highlightsFirstMatch ? rowsIn(list.current).find((row) => !isEmptyItem(row)) : highlighted.current)
  })

  /** Returns the next row and scrolls it into view. Stops the event, so that nothing behind the picker handles the key. */
  const step = (event: KeyboardEvent, from: HTMLElement | null, direction: 1 | -1): HTMLElement | undefined => {
    const visibleRows = rowsIn(list.current)
    if (visibleRows.length === 0) return undefined
    event.preventDefault()
    event.stopPropagation()
    const isAtEnd =
      !from || !visibleRows.includes(from) || from === (direction === 1 ? visibleRows.at(-1) : visibleRows[0])
    if (isAtEnd) {
      list.current?.scrollTo({ top: direction === 1 ? 0 : list.current.scrollHeight })
      followScroll(followers)
    }
    const next = neighbourOf(rowsIn(list.current), isAtEnd ? null : from, direction)
    next?.scrollIntoView({ block: 'nearest' })
    followScroll(followers)
    return next
  }

  const choose = (event: KeyboardEvent) => {
    const visibleRows = rowsIn(list.current)
    if (visibleRows.length === 0) return
    event.preventDefault()
    event.stopPropagation()
    const highlightedRow = visibleRows.find((row) => row === highlighted.current)
    const onlyMatch = visibleRows.length === 1 ? visibleRows.find((row) => !isEmptyItem(row)) : undefined
    ;(highlightedRow ?? onlyMatch)?.click()
  }

  return {
    list,
    field,
    followers,
    clear() {
      highlightFollowsSearch.current = false
      highlight(null)
    },
    /** Highlights the first match after the next render, so that Enter selects it. */
    onSearchInput() {
      searchChanged.current = true
      highlightFollowsSearch.current = true
      list.current?.scrollTo({ top: 0 })
      for (const follow of followers) follow()
    },
    onFieldKeyDown: (event: KeyboardEvent) => {
      // Ctrl+Enter submits the dialog around the picker.
      const isSubmit = event.key === 'Enter' && (event.ctrlKey || event.metaKey)
      if (isSubmit || isImeComposing(event.nativeEvent)) return
      const direction = directions[event.key]
      if (direction) {
        highlightFollowsSearch.current = false
        const next = step(event, highlighted.current, direction)
        if (next) highlight(next)
      } else if (event.key === 'Enter') choose(event)
    },
    /** Without a search field, the rows themselves are focused, and letters go to the row that they name. */
    onRowKeyDown: (event: KeyboardEvent) => {
      if (field.current) return
      const direction = directions[event.key]
      if (direction) step(event, document.activeElement as HTMLElement, direction)?.focus()
      else focusNamedItem(event)
    },
  }
}
