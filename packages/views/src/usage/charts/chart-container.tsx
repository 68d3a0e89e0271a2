/*
 * Wraps charts so that they fit their container and share one configuration of labels and colours.
 * `ChartContainer` publishes the configuration twice: as CSS variables for colours and through a
 * context for labels. `ChartTooltipContent` reads both, so a series is named and coloured by its
 * key alone, and the tooltip has to be rendered inside the container.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { createContext, use, type ReactElement, type ReactNode } from 'react'
import { ResponsiveContainer, Tooltip } from 'recharts'
import { labelOf, type ChartConfig } from './chart-config.ts'

const ConfigContext = createContext<ChartConfig>({})

export interface ChartContainerProps {
  config: ChartConfig
  className?: string
  children: ReactElement
}

/** The size until the container has been measured. */
const INITIAL_SIZE = { width: 640, height: 213 }

/** Adjusts a chart to the size of its container, and provides the colour of each series as `--color-<key>`. */
export function ChartContainer({ config, className, children }: ChartContainerProps) {
  // An `input` series with the colour `var(--chart-1)` becomes `--color-input: var(--chart-1)`,
  // which anything inside the container can use.
  const colors = Object.fromEntries(Object.entries(config).map(([key, { color }]) => [`--color-${key}`, color]))
  return (
    <ConfigContext value={config}>
      <div
        style={colors}
        className={cn(
          'aspect-video w-full text-micro [&_.recharts-cartesian-grid_line]:stroke-border [&_.recharts-surface]:rounded-sm',
          className,
        )}
      >
        <ResponsiveContainer initialDimension={INITIAL_SIZE}>{children}</ResponsiveContainer>
      </div>
    </ConfigContext>
  )
}

export const ChartTooltip = Tooltip

export interface ChartEntry {
  dataKey?: unknown
  value?: unknown
  payload?: Record<string, unknown>
}

export interface ChartTooltipContentProps {
  /** The chart library sets these three props when it renders the tooltip. */
  active?: boolean
  label?: unknown
  payload?: readonly ChartEntry[]
  /** The data field with the title of the hovered bar. */
  labelKey?: string
  formatLabel?: (label: string, entries: readonly ChartEntry[]) => ReactNode
  formatLine: (value: number, name: string) => string
  footer?: (entries: readonly ChartEntry[]) => ReactNode
}

export function ChartTooltipContent({
  active = false,
  label,
  payload = [],
  labelKey,
  formatLabel,
  formatLine,
  footer,
}: ChartTooltipContentProps) {
  const config = use(ConfigContext)
  // The chart library also renders the tooltip when nothing is hovered, and then no box may
  // appear.
  if (!active || payload.length === 0) return null
  // The title comes from the first entry's data row if `labelKey` is given and has a value there,
  // and otherwise from the axis label.
  const named = (labelKey && payload[0]?.payload?.[labelKey]) ?? label
  // Other kinds of values give an empty title. A number such as 0 is kept and shown as "0".
  const name = typeof named === 'string' || typeof named === 'number' ? String(named) : ''
  const last = footer?.(payload)
  return (
    <div className="grid min-w-36 gap-1 rounded-(--menu-radius,var(--radius-lg)) border border-surface-border bg-surface-raised px-3 py-2 text-caption shadow-menu">
      <span className="font-medium">{formatLabel ? formatLabel(name, payload) : name}</span>
      {payload.map(({ dataKey, value }) => {
        // A data key can also be a function, which has no matching colour variable or label.
        const key = typeof dataKey === 'string' ? dataKey : ''
        return (
          <span key={key} className="flex items-center gap-2 text-muted-foreground tabular-nums">
            <span aria-hidden className="size-2 flex-none rounded-xs" style={{ background: `var(--color-${key})` }} />
            {typeof value === 'number' ? formatLine(value, labelOf(config, key)) : labelOf(config, key)}
          </span>
        )
      })}
      {last && <span className="border-t border-border pt-1 tabular-nums">{last}</span>}
    </div>
  )
}
