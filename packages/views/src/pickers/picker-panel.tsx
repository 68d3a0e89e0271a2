import { useT } from '@quorvel/core/lib/use-t.ts'
import { useEffect, useEffectEvent, useId, useState, type ReactNode } from 'react'
import { useLastWhileOpen } from '../popups/last-while-open.tsx'
import { FollowersContext } from './long-list.tsx'
import { usePickerKeys } from './use-picker-keys.ts'

export interface PickerPanelProps {
  open?: boolean
  searchable?: boolean
  searchPlaceholder?: string
  /** A button at the end of the search field. */
  searchAction?: ReactNode
  /** Makes the search field controlled. */
  search?: string
  /** The caller filters the rows. Called with an empty string when the picker closes. */
  onSearchChange?: (search: string) => void
  /** Focuses the search field on mount. Needed inside a menu, which doesn't do it by itself. */
  autoFocusSearch?: boolean
  /** Whether several rows can be selected. */
  multiple?: boolean
  header?: ReactNode
  footer?: ReactNode
  children?: ReactNode
}

/** The content of every picker's popup: search field, header, rows and footer. */
export function PickerPanel({
  open = true,
  searchable = false,
  searchPlaceholder,
  searchAction,
  search: givenSearch,
  onSearchChange,
  autoFocusSearch = false,
  multiple = false,
  header,
  footer,
  children,
}: PickerPanelProps) {
  const { t } = useT('issues')
  const [search, setSearch] = useState('')
  const listId = useId()
  // Closing resets the search. Without this, all rows would reappear during the closing animation.
  const rows = useLastWhileOpen(open, children)
  const keys = usePickerKeys(rows)
  const { list, field, followers } = keys

  const focusSearch = useEffectEvent(() => field.current?.focus({ preventScroll: true }))
  useEffect(() => {
    if (autoFocusSearch) focusSearch()
  }, [autoFocusSearch])

  const reset = useEffectEvent(() => {
    keys.clear()
    setSearch('')
    onSearchChange?.('')
  })
  const [wasOpened, setWasOpened] = useState(open)
  if (open && !wasOpened) setWasOpened(true)
  useEffect(() => {
    if (wasOpened && !open) reset()
  }, [wasOpened, open])

  return (
    <div data-slot="picker-panel" className="flex min-h-0 flex-1 flex-col">
      {searchable && (
        <div className="flex flex-none items-center border-b border-border">
          <input
            ref={field}
            type="text"
            role="combobox"
            aria-expanded
            aria-autocomplete="list"
            aria-controls={listId}
            aria-label={t(($) => $.pickers.filter_options_aria)}
            placeholder={searchPlaceholder ?? t(($) => $.filters.placeholder)}
            autoComplete="off"
            spellCheck={false}
            value={givenSearch ?? search}
            onChange={({ target }) => {
              keys.onSearchInput()
              setSearch(target.value)
              onSearchChange?.(target.value)
            }}
            onKeyDown={keys.onFieldKeyDown}
            className="h-9 min-w-0 flex-1 bg-transparent px-3 text-body outline-none"
          />
          {searchAction && <span className="flex flex-none pr-1">{searchAction}</span>}
        </div>
      )}
      {header && <div className="flex-none border-b border-border p-1">{header}</div>}
      <div
        ref={list}
        id={listId}
        role="listbox"
        aria-label={t(($) => $.pickers.options)}
        aria-multiselectable={multiple || undefined}
        tabIndex={-1}
        // After a choice, by mouse or by Enter, the next name replaces the one that has found this row.
        onClick={() => field.current?.select()}
        onKeyDown={keys.onRowKeyDown}
        className="max-h-72 min-h-0 scroll-py-1 overflow-x-hidden overflow-y-auto overscroll-contain p-1 outline-none"
      >
        <FollowersContext value={followers}>{rows}</FollowersContext>
      </div>
      {footer && <div className="flex-none border-t border-border p-1">{footer}</div>}
    </div>
  )
}
