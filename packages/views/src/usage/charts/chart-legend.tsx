/*
 * Lists the token kinds with the same colours as the charts, taking labels and colours from the
 * shared chart configuration.
 */
import { BUCKET_COLOR, useBucketConfig } from './chart-config.ts'

export interface ChartLegendProps {
  includeCacheRead?: boolean
}

/** Explains the colours for the kinds of tokens. */
export function ChartLegend({ includeCacheRead = false }: ChartLegendProps) {
  const config = useBucketConfig()
  // Cache reads appear only on request, and then keep their place before cache writes.
  const keys = [
    'input',
    'output',
    ...(includeCacheRead ? ['cacheRead'] : []),
    'cacheWrite',
  ] as (keyof typeof BUCKET_COLOR)[]
  return (
    <ul className="flex flex-wrap gap-x-4 gap-y-1 text-caption text-muted-foreground">
      {keys.map((key) => (
        <li key={key} className="flex items-center gap-1.5">
          <span aria-hidden className="size-2 rounded-xs" style={{ background: BUCKET_COLOR[key] }} />
          {config[key]?.label}
        </li>
      ))}
    </ul>
  )
}
