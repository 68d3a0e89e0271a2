import { useNameMatch } from '@quorvel/core/lib/pinyin.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { useLayoutEffect, useRef, useState, type KeyboardEvent, type ReactNode } from 'react'
import { followScroll } from './long-list.tsx'
import { HIGHLIGHT_CLASS, isEmptyItem, neighbourOf, rowsIn } from './picker-rows.ts'

const directions: Partial<Record<string, 1 | -1>> = { ArrowDown: 1, ArrowUp: -1 }

/**
 * Moves through a picker's rows and chooses one. While somebody searches, the focus stays in the field and a mark moves; it lies on the
 * elements themselves, so that moving it draws no row again.
 */
export function usePickerKeys(rows: ReactNode) {
  const list = useRef<HTMLDivElement>(null)
  const field = useRef<HTMLInputElement>(null)
  const highlighted = useRef<HTMLElement>(null)
  // Names that are found by how they are read can join the matches a moment after the last key.
  const nameMatch = useNameMatch()
  const drawn = useRef({ rows, nameMatch })
  const hasTyped = useRef(false)
  /** No arrow key has moved the mark since. */
  const followsText = useRef(false)
  const [followers] = useState(() => new Set<() => void>())

  const highlight = (row: HTMLElement | null | undefined) => {
    const known = row?.isConnected ? row : null
    highlighted.current = known
    for (const other of rowsIn(list.current)) other.classList.toggle(HIGHLIGHT_CLASS, other === known)
    if (known) field.current?.setAttribute('aria-activedescendant', known.id)
    else field.current?.removeAttribute('aria-activedescendant')
  }

  // React writes its own classes over the mark when it draws a row again.
  useLayoutEffect(() => {
    const before = drawn.current
    drawn.current = { rows, nameMatch }
    const leadsToMatch =
      (before.rows !== rows && hasTyped.current) || (before.nameMatch !== nameMatch && followsText.current)
    if (leadsToMatch) hasTyped.current = false
    highlight(leadsToMatch ? rowsIn(list.current).find((row) => !isEmptyItem(row)) : highlighted.current)
  })

  /** The next row from here, which also keeps the key from whatever lies under the picker. */
  const step = (event: KeyboardEvent, from: HTMLElement | null, direction: 1 | -1): HTMLElement | undefined => {
    const shown = rowsIn(list.current)
    if (shown.length === 0) return undefined
    event.preventDefault()
    event.stopPropagation()
    const isAtEnd = !from || !shown.includes(from) || from === (direction === 1 ? shown.at(-1) : shown[0])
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
    const shown = rowsIn(list.current)
    if (shown.length === 0) return
    event.preventDefault()
    event.stopPropagation()
    const marked = shown.find((row) => row === highlighted.current)
    const only = shown.length === 1 ? shown.find((row) => !isEmptyItem(row)) : undefined
    ;(marked ?? only)?.click()
  }

  return {
    list,
    field,
    followers,
    clear() {
      followsText.current = false
      highlight(null)
    },
    /** Enter right after typing takes the first match. */
    followTyping() {
      hasTyped.current = true
      followsText.current = true
      list.current?.scrollTo({ top: 0 })
      for (const follow of followers) follow()
    },
    onFieldKeyDown: (event: KeyboardEvent) => {
      if (isImeComposing(event.nativeEvent)) return
      const direction = directions[event.key]
      if (direction) {
        followsText.current = false
        const next = step(event, highlighted.current, direction)
        if (next) highlight(next)
      } else if (event.key === 'Enter') choose(event)
    },
    /** Without a search field the rows themselves have the focus. */
    onRowKeyDown: (event: KeyboardEvent) => {
      if (field.current) return
      const direction = directions[event.key]
      if (direction) step(event, document.activeElement as HTMLElement, direction)?.focus()
    },
  }
}
