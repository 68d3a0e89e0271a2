import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { createShortcutChord } from '@quorvel/core/shortcuts/shortcut-chord.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { InputGroup, InputGroupAddon, InputGroupInput } from '@quorvel/ui/components/input-group.tsx'
import { KEEPS_TEXT } from '@quorvel/ui/lib/typed-text.ts'
import { Search, X } from 'lucide-react'
import { useCallback, useEffect, useRef, useState } from 'react'
import { ShortcutKeycaps } from '../keycaps/shortcut-keycaps.tsx'
import { usePageShortcut } from './use-page-shortcut.ts'

export interface CollectionSearchProps {
  value: string
  onChange: (query: string) => void
  /** Accessible name of the button and the field. */
  label: string
}

/** An icon button that expands into a search field. The field stays open while it has a query. */
export function CollectionSearch({ value, onChange, label }: CollectionSearchProps) {
  const { t } = useT('layout')
  const root = useRef<HTMLDivElement>(null)
  const field = useRef<HTMLInputElement>(null)
  const [isOpen, setOpen] = useState(false)
  const isExpanded = isOpen || value !== ''
  // Starts expanded when the page has restored a query.
  const [grows, setGrows] = useState(!isExpanded)
  if (!isExpanded && !grows) setGrows(true)

  useEffect(() => {
    if (isOpen) field.current?.focus()
  }, [isOpen])
  usePageShortcut(root, (event) => {
    if (event.key !== '/') return
    event.preventDefault()
    setOpen(true)
    field.current?.focus()
  })

  const clear = () => {
    onChange('')
    setOpen(false)
  }
  const returnsToButton = useRef(false)
  const attachButton = useCallback((button: HTMLElement | null) => {
    if (!button || !returnsToButton.current) return
    returnsToButton.current = false
    button.focus()
  }, [])

  return (
    <div
      ref={root}
      data-collection-search={isExpanded ? 'open' : 'closed'}
      className={cn(
        'flex min-w-0',
        isExpanded && 'max-w-60 flex-1 @min-[22rem]/collection-tools:min-w-32',
        isExpanded &&
          grows &&
          'transition-[max-width,opacity] motion-reduce:transition-none starting:max-w-7 starting:opacity-40',
      )}
    >
      {isExpanded ? (
        <InputGroup
          className="h-(--button-height-sm)"
          onFocus={() => setOpen(true)}
          onBlur={({ currentTarget, relatedTarget }) => {
            // Stay open when the whole window loses the focus.
            if (currentTarget.contains(relatedTarget) || document.activeElement === field.current) return
            setOpen(false)
          }}
        >
          <InputGroupAddon>
            <Search size={14} />
          </InputGroupAddon>
          <InputGroupInput
            ref={field}
            value={value}
            aria-label={label}
            aria-keyshortcuts="/"
            placeholder={label}
            autoComplete="off"
            spellCheck={false}
            {...KEEPS_TEXT}
            className="px-2 text-label font-normal"
            onChange={(event) => onChange(event.target.value)}
            onKeyDown={(event) => {
              if (!['Escape', 'Enter'].includes(event.key) || isImeComposing(event.nativeEvent)) return
              event.preventDefault()
              if (event.key === 'Escape') clear()
              // Enter also leaves the field, so that the arrow keys move through the results.
              event.currentTarget.blur()
            }}
          />
          {value !== '' && (
            <InputGroupAddon align="inline-end">
              <IconButton
                label={t(($) => $.collection.clear_search)}
                tooltipSide="bottom"
                size="icon-xs"
                className="size-5"
                onClick={() => {
                  returnsToButton.current = true
                  clear()
                }}
              >
                <X size={14} />
              </IconButton>
            </InputGroupAddon>
          )}
        </InputGroup>
      ) : (
        <IconButton
          ref={attachButton}
          label={label}
          aria-keyshortcuts="/"
          tooltipSide="bottom"
          shortcut={<ShortcutKeycaps decorative shortcut={createShortcutChord('/')} />}
          onClick={() => setOpen(true)}
        >
          <Search />
        </IconButton>
      )}
    </div>
  )
}
