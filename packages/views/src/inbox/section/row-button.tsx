import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import type { ReactNode } from 'react'
import { rowButtonClass } from './row-styles.ts'

interface RowButtonProps {
  label: string
  onClick: () => void
  /** The icon. */
  children: ReactNode
}

/** A button at the end of a row. Place it in an element with `rowButtonsClass`. */
export const RowButton = ({ label, onClick, children }: RowButtonProps) => (
  <DeferredTooltip
    content={label}
    trigger={
      <button type="button" aria-label={label} className={rowButtonClass} onClick={onClick}>
        {children}
      </button>
    }
  />
)
