import type { ReactNode } from 'react'

/** Groups the rows of one section. */
export const SettingsCard = ({ children }: { children: ReactNode }) => (
  <div className="mt-4 rounded-card border border-surface-border bg-surface in-[section]:mt-2.5 [&>:first-child]:rounded-t-[inherit] [&>:last-child]:rounded-b-[inherit] [&>:not(:last-child)]:border-b">
    {children}
  </div>
)
