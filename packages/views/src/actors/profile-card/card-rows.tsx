import { cn } from '@quorvel/core/lib/cn.ts'
import { TruncatedTooltip } from '@quorvel/ui/components/truncated-tooltip.tsx'
import type { ReactNode } from 'react'

/**
 * A list of rows with a label and a value. All values are aligned, and the column of labels grows with the longest
 * label.
 */
export const CardRows = ({
  labelWidth = 'short',
  children,
}: {
  labelWidth?: 'short' | 'long'
  children: ReactNode
}) => (
  <dl
    className={cn(
      'grid items-center gap-x-3 gap-y-1.5 text-caption',
      labelWidth === 'short'
        ? 'grid-cols-[minmax(3rem,max-content)_minmax(0,1fr)]'
        : 'grid-cols-[minmax(4rem,max-content)_minmax(0,1fr)]',
    )}
  >
    {children}
  </dl>
)

interface CardRowProps {
  label: string
  /** Set it for several small values, which can then wrap to further lines. */
  wraps?: boolean
  children: ReactNode
}

export const CardRow = ({ label, wraps = false, children }: CardRowProps) => (
  <>
    <dt className={cn('text-muted-foreground', wraps && 'self-start')}>{label}</dt>
    <dd className={cn('flex min-w-0 items-center', wraps ? 'flex-wrap gap-1' : 'gap-1.5')}>{children}</dd>
  </>
)

/** A row with a text value. If the text is truncated, a tooltip shows all of it. */
export const MetaRow = ({ label, value, mono = false }: { label: string; value: string; mono?: boolean }) => (
  <CardRow label={label}>
    <TruncatedTooltip content={value}>
      <span className={cn('truncate', mono && 'font-mono text-micro font-normal')}>{value}</span>
    </TruncatedTooltip>
  </CardRow>
)
