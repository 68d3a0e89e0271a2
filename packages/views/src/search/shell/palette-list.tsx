import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { menuRow } from '@quorvel/ui/lib/menu-styles.ts'
import { Check } from 'lucide-react'
import { createContext, use, useId, type ReactNode } from 'react'
import { useStore } from 'zustand'
import type { PaletteHighlight } from './palette-highlight.ts'

export const PaletteHighlightContext = createContext<PaletteHighlight | null>(null)

function useHighlight(): PaletteHighlight {
  const highlight = use(PaletteHighlightContext)
  if (!highlight) throw new Error('A row of the palette stands outside its list.')
  return highlight
}

interface PaletteItemProps {
  /** Identifies the row. Must be unique in the list. */
  value: string
  type: string
  disabled?: boolean
  onSelect: () => void
  className?: string
  children: ReactNode
}

/** A row of the palette. Subscribes to its own highlight, so that moving the highlight rerenders only two rows. */
export function PaletteItem({ value, type, disabled = false, onSelect, className, children }: PaletteItemProps) {
  const highlight = useHighlight()
  const isHighlighted = useStore(highlight.store, (state) => state.value === value) && !disabled
  return (
    // oxlint-disable-next-line jsx-a11y/click-events-have-key-events -- the input has the focus, and its Enter clicks the row
    <div
      role="option"
      tabIndex={-1}
      id={highlight.idOf(value)}
      aria-selected={isHighlighted}
      aria-disabled={disabled || undefined}
      data-qv="palette-item"
      data-type={type}
      data-value={value}
      data-highlighted={isHighlighted || undefined}
      data-disabled={disabled || undefined}
      className={cn(menuRow, 'min-h-9 gap-2.5 rounded-md px-3 py-1.5 text-body', className)}
      // Prevents the row from taking the focus from the input.
      onMouseDown={(event) => event.preventDefault()}
      onWheel={highlight.wheel}
      onPointerEnter={() => highlight.enter(value)}
      onPointerMove={(event) => highlight.point(value, event)}
      onClick={() => {
        if (!disabled) onSelect()
      }}
    >
      {children}
    </div>
  )
}

interface PaletteGroupProps {
  heading: ReactNode
  children: ReactNode
}

export function PaletteGroup({ heading, children }: PaletteGroupProps) {
  const id = useId()
  return (
    <div role="group" aria-labelledby={id} data-slot="palette-group">
      <div
        id={id}
        className="flex min-w-0 items-center gap-1.5 px-3 pt-2.5 pb-1 text-caption font-medium text-faint-foreground"
      >
        {heading}
      </div>
      {children}
    </div>
  )
}

/** Secondary text at the end of a row. */
export const RowHint = ({ children }: { children: ReactNode }) => (
  <span className="ml-auto flex-none pl-2 text-caption text-faint-foreground">{children}</span>
)

/** Check mark for the current value. */
export const RowCheck = ({ label }: { label: string }) => (
  <span role="img" aria-label={label} className="ml-auto flex flex-none pl-2">
    <Check size={16} className="text-muted-foreground" />
  </span>
)

export function LoadingRow() {
  const { t } = useT('search')
  return (
    <div role="status" aria-busy className="flex min-h-16 items-center justify-center text-muted-foreground">
      <Spinner />
      <span className="sr-only">{t(($) => $.loading)}</span>
    </div>
  )
}

/** A message that is shown instead of rows. */
export const PaletteNote = ({ children }: { children: ReactNode }) => (
  <div role="status" className="px-6 py-6 text-center text-label font-normal text-balance text-muted-foreground">
    {children}
  </div>
)
