import type { ReactNode } from 'react'

/** The label of a submenu, followed by its current value. */
export const SubmenuLabel = ({ label, value }: { label: string; value?: ReactNode }) => (
  <span className="flex min-w-0 flex-1 items-center gap-3">
    <span className="flex-none">{label}</span>
    {value !== undefined && (
      <span className="min-w-0 flex-1 truncate text-right text-caption text-muted-foreground">{value}</span>
    )}
  </span>
)
