import { cn } from '@quorvel/core/lib/cn.ts'
import type { ReactNode } from 'react'

export interface KpiCardProps {
  label: ReactNode
  value: ReactNode
  hint?: ReactNode
  /** The colour of the value: "brand" or "success". */
  accent?: string
}

const accents: Record<string, string> = { brand: 'text-brand', success: 'text-success' }

/** A key figure with a label and an optional hint. Must be a child of `KpiRow`, because it uses the rows of its grid. */
export const KpiCard = ({ label, value, hint, accent = '' }: KpiCardProps) => (
  <div className="row-span-3 grid grid-rows-subgrid pb-3">
    <span className="self-end text-caption text-muted-foreground">{label}</span>
    <span className={cn('text-display-sm leading-none tabular-nums', accents[accent])}>{value}</span>
    {hint !== undefined && hint !== null && <span className="text-caption text-muted-foreground">{hint}</span>}
  </div>
)
