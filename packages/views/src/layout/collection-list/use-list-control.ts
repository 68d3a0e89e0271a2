import { clamp } from '@quorvel/core/lib/clamp.ts'
import { toggledInSet } from '@quorvel/core/lib/toggled.ts'
import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { latinKey } from '@quorvel/core/shortcuts/latin-key.ts'
import { isEditableShortcutTarget, isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { useMemo, useRef, useState, type KeyboardEvent, type MouseEvent } from 'react'
import { useIntentNavigate } from '../../navigation/use-intent-navigate.ts'
import { useRowLink } from '../../navigation/use-row-link.ts'
import type { CollectionItems } from './collection-items.ts'
import type { CollectionRowActions } from './collection-row-view.tsx'
import type { CollectionSelection } from './collection-types.ts'
import { withRange } from './row-selection.ts'

interface ListControlOptions<Row> {
  list: CollectionItems<Row>
  selection: CollectionSelection<Row> | undefined
  /** Ids of the selectable rows. */
  selectableIds: readonly string[]
  getRowHref?: (row: Row) => string | null | undefined
  getRowTitle?: (row: Row) => string
  onRowNavigate?: (row: Row) => void
  onRowOpen?: (row: Row) => void
  scrollToRow: (index: number) => void
  focusGrid: () => void
}

interface Cursor {
  id: string
  /** Whether the cursor is visible. Only keyboard navigation shows it, a click doesn't. */
  isRinged: boolean
}

type Keys = Pick<globalThis.KeyboardEvent, 'key' | 'code' | 'shiftKey' | 'ctrlKey' | 'metaKey' | 'altKey' | 'repeat'>

/** A list's cursor, keyboard handling and row pointer handlers. */
export function useListControl<Row>(options: ListControlOptions<Row>) {
  const [cursor, setCursor] = useState<Cursor>()
  const anchor = useRef<string>(undefined)
  const rowLink = useRowLink()
  const navigate = useIntentNavigate()
  const latest = useLatest({ ...options, cursor, rowLink, navigate })

  const control = useMemo(() => {
    const canSelect = (index: number) => {
      const { selection, list } = latest.current
      return selection !== undefined && (selection.isSelectable?.(list.rows[index]!) ?? true)
    }
    const cursorIndex = () => latest.current.list.indexOf.get(latest.current.cursor?.id ?? '')

    const toggle = (id: string, isRange: boolean) => {
      const { selection, list } = latest.current
      if (!selection) return
      const from = isRange && anchor.current !== id ? list.indexOf.get(anchor.current ?? '') : undefined
      const to = list.indexOf.get(id)
      if (from !== undefined && to !== undefined)
        selection.onChange(withRange(selection.selectedIds, list.ids, canSelect, [from, to]))
      else {
        anchor.current = id
        selection.onChange(toggledInSet(selection.selectedIds, id))
      }
    }

    const moveTo = (target: number, extend: boolean) => {
      const { list, selection, scrollToRow } = latest.current
      const id = list.ids[target]!
      if (extend && selection) {
        let from = list.indexOf.get(anchor.current ?? '')
        if (from === undefined) {
          from = cursorIndex() ?? target
          anchor.current = list.ids[from]
        }
        selection.onChange(withRange(selection.selectedIds, list.ids, canSelect, [from, target]))
      }
      setCursor({ id, isRinged: true })
      scrollToRow(target)
    }
    const moveBy = (delta: 1 | -1, extend: boolean) => {
      const last = latest.current.list.rows.length - 1
      if (last < 0) return
      const start = cursorIndex() ?? (delta > 0 ? -1 : last + 1)
      moveTo(clamp(start + delta, 0, last), extend)
    }

    const open = (row: Row, inNewTab: boolean) => {
      const { getRowHref, getRowTitle, onRowNavigate, onRowOpen, navigate: go } = latest.current
      const href = getRowHref?.(row)
      if (!href) onRowOpen?.(row)
      else if (inNewTab) go(href, 'foreground-tab', getRowTitle?.(row))
      else {
        onRowNavigate?.(row)
        go(href, 'push')
      }
    }
    const selectAll = () => latest.current.selection?.onChange(new Set(latest.current.selectableIds))

    /** Returns whether the key was handled. */
    const handleKey = (event: Keys, isOnGrid: boolean): boolean => {
      const { shiftKey, ctrlKey, metaKey, altKey } = event
      if (altKey) return false
      const { list, selection, selectableIds } = latest.current
      const withCommand = ctrlKey || metaKey
      const index = cursorIndex()
      const last = list.rows.length - 1
      const key = latinKey(event)
      switch (key) {
        case 'ArrowDown':
        case 'j':
        case 'J':
          if (withCommand) return false
          moveBy(1, shiftKey)
          return true
        case 'ArrowUp':
        case 'k':
        case 'K':
          if (withCommand) return false
          moveBy(-1, shiftKey)
          return true
        case 'Home':
        case 'End':
          if (last < 0) return false
          moveTo(key === 'Home' ? 0 : last, shiftKey)
          return true
        case 'Enter':
          if (!isOnGrid || index === undefined) return false
          if (!event.repeat) open(list.rows[index]!, withCommand)
          return true
        case 'x':
        case 'X':
          if (withCommand || shiftKey || index === undefined || !canSelect(index)) return false
          if (event.repeat) return true
          toggle(list.ids[index]!, false)
          setCursor({ id: list.ids[index]!, isRinged: true })
          return true
        case 'a':
        case 'A':
          if (!withCommand || !selection || selectableIds.length === 0) return false
          selectAll()
          return true
        case 'Escape':
          if (selection && selection.selectedIds.size > 0) {
            anchor.current = undefined
            selection.onChange(new Set())
            return true
          }
          setCursor(undefined)
          return latest.current.cursor !== undefined
        default:
          return false
      }
    }

    const isInside = ({ currentTarget, target }: MouseEvent) => currentTarget.contains(target as Node)
    const linkOf = (row: Row) => {
      const { getRowHref, getRowTitle, onRowNavigate, rowLink: link } = latest.current
      const href = getRowHref?.(row)
      return href ? link(href, getRowTitle?.(row), () => onRowNavigate?.(row)) : undefined
    }
    const rows: CollectionRowActions<Row> = {
      press: (event, id) => {
        if (event.button !== 0 || !isInside(event)) return
        // Prevents Shift+click from selecting text, because it extends the row selection.
        if (event.shiftKey && latest.current.selection?.selectedIds.size) {
          event.preventDefault()
          latest.current.focusGrid()
        }
        setCursor({ id, isRinged: false })
      },
      click: (event, row, id) => {
        if (event.defaultPrevented || !isInside(event)) return
        const { selection, list, onRowOpen } = latest.current
        if (event.shiftKey && selection?.selectedIds.size && canSelect(list.indexOf.get(id) ?? -1)) {
          toggle(id, true)
          return
        }
        const link = linkOf(row)
        if (link) link.onClick(event)
        else if (event.button === 0) onRowOpen?.(row)
      },
      auxClick: (event, row) => {
        if (isInside(event)) linkOf(row)?.onAuxClick(event)
      },
      enter: (row) => linkOf(row)?.onMouseEnter(),
      toggle: (id, isRange) => {
        toggle(id, isRange)
        latest.current.focusGrid()
      },
    }
    return { rows, handleKey, selectAll }
  }, [latest])

  const gridHandlers = {
    // A click focuses the grid by script. The browser then draws a focus ring if the keyboard was used before.
    onMouseDown: ({ currentTarget }: MouseEvent<HTMLElement>) => currentTarget.setAttribute('data-pressed', ''),
    onKeyDown: (event: KeyboardEvent<HTMLElement>) => {
      const { target, currentTarget } = event
      currentTarget.removeAttribute('data-pressed')
      if (event.defaultPrevented || isImeComposing(event.nativeEvent) || isEditableShortcutTarget(target)) return
      if (!currentTarget.contains(target as Node)) return // from a popup in a portal
      if (control.handleKey(event, target === currentTarget)) event.preventDefault()
    },
    // The menu key acts on the focused element, which is the list and not the cursor's row.
    onContextMenu: (event: MouseEvent<HTMLElement>) => {
      const { target, currentTarget } = event
      const row = document.getElementById(currentTarget.getAttribute('aria-activedescendant') ?? '')
      if (target !== currentTarget || !row) return
      event.preventDefault()
      const { left, bottom } = row.getBoundingClientRect()
      row.dispatchEvent(new window.MouseEvent('contextmenu', { bubbles: true, clientX: left, clientY: bottom }))
    },
    // Show the cursor again when a menu or dialog has closed.
    onFocus: ({ target, currentTarget }: { target: EventTarget; currentTarget: Element }) => {
      if (target === currentTarget && currentTarget.matches(':focus-visible:not([data-pressed])'))
        setCursor((held) => held && { ...held, isRinged: true })
    },
    onBlur: ({ currentTarget, relatedTarget }: { currentTarget: Element; relatedTarget: EventTarget | null }) => {
      // Keep the cursor when the whole window loses the focus.
      if (currentTarget.contains(relatedTarget as Node | null) || currentTarget.contains(document.activeElement)) return
      currentTarget.removeAttribute('data-pressed')
      setCursor((held) => held && { ...held, isRinged: false })
    },
  }
  const ringedId = cursor?.isRinged && options.list.indexOf.has(cursor.id) ? cursor.id : undefined
  return { ...control, gridHandlers, ringedId }
}
