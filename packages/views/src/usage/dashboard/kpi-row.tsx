import type { ReactNode } from 'react'

/** As high as an animated figure, so that both stand on one line. */
export const PlainFigure = ({ children }: { children: ReactNode }) => (
  <span className="block py-[0.25em]">{children}</span>
)

/** Key figures side by side. */
export const KpiRow = ({ children }: { children: ReactNode }) => (
  <div className="grid grid-cols-[repeat(auto-fit,minmax(10rem,1fr))] gap-x-6 gap-y-4 rounded-card border border-surface-border bg-surface p-4 shadow-surface">
    {children}
  </div>
)
