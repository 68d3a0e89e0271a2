/*
 * Lays out a section with a header above its content. The header wraps, so that the controls can
 * move below the title when space is short.
 */
import type { ReactNode } from 'react'

export interface DashboardCardProps {
  title: ReactNode
  /**
   * Without controls, their container stays empty and the title keeps its place.
   */
  controls?: ReactNode
  children: ReactNode
}

/** A card of the usage page with controls next to its title. */
export const DashboardCard = ({ title, controls, children }: DashboardCardProps) => (
  <section className="flex min-w-0 flex-col gap-4 rounded-card border border-surface-border bg-surface p-4 shadow-surface">
    <header className="flex flex-wrap items-center justify-between gap-x-4 gap-y-2">
      <h2 className="flex min-w-0 items-center gap-3 text-title-sm font-medium">{title}</h2>
      <div className="flex flex-wrap items-center gap-2">{controls}</div>
    </header>
    {children}
  </section>
)
