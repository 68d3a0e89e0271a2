import type { ReactNode } from 'react'

/** Has the height of an animated number, so that both are aligned. */
export const PlainFigure = ({ children }: { children: ReactNode }) => (
  <span className="block py-[0.25em]">{children}</span>
)

/** Shows key figures side by side. Their labels, values and hints share rows, so that a label of two lines moves no value out of line. */
export const KpiRow = ({ children }: { children: ReactNode }) => (
  <div className="grid grid-cols-[repeat(auto-fit,minmax(10rem,1fr))] gap-x-6 gap-y-1 rounded-card border border-surface-border bg-surface px-4 pt-4 pb-1 shadow-surface">
    {children}
  </div>
)
