import { cn } from '@quorvel/core/lib/cn.ts'
import type { ReactNode } from 'react'

/** If less space is left to the right of the pointer, the chart's hover card opens to the left of the pointer. */
export const HOVER_CARD_ROOM_PX = 272

/** Formats a fraction from 0 to 1 as a CSS percentage. */
export const percent = (part: number): string => `${part * 100}%`

interface LegendEntry {
  key: string
  name: string
  swatch: string
}

interface ChartHeaderProps {
  /** Controls that switch the chart. */
  children: ReactNode
  legend: readonly LegendEntry[]
}

export const ChartHeader = ({ children, legend }: ChartHeaderProps) => (
  <div className="flex flex-wrap items-center gap-x-3 gap-y-2">
    {children}
    <ul className="ml-auto flex flex-wrap justify-end gap-x-3 gap-y-1 text-caption text-muted-foreground">
      {legend.map(({ key, name, swatch }) => (
        <li key={key} className="flex items-center gap-1.5">
          <span aria-hidden className={cn('rounded-[2px]', swatch)} />
          {name}
        </li>
      ))}
    </ul>
  </div>
)

/** Formats a tick of the cost axis, with as many decimals as its value needs. */
export function formatTick(dollars: number): string {
  const decimals = String(dollars).split('.')[1]?.length ?? 0
  return `$${dollars.toFixed(decimals === 0 ? 0 : Math.max(2, decimals))}`
}
