import type { ReactNode } from 'react'

/** Groups rows. */
export const SettingsCard = ({ children }: { children: ReactNode }) => (
  <div className="mt-4 [&>:not(:last-child)]:border-b rounded-card border border-surface-border bg-surface in-[section]:mt-2.5">
    {children}
  </div>
)
