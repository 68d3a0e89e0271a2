import { cn } from '@quorvel/core/lib/cn.ts'

interface MetadataEntriesProps {
  metadata: Readonly<Record<string, unknown>>
  /** Shows the values next to their keys instead of below them, if there is enough space. */
  wide?: boolean
}

/** Returns strings unchanged and other values as JSON. */
const shownValue = (value: unknown, wide: boolean): string =>
  typeof value === 'string' ? value : JSON.stringify(value, null, wide ? 2 : undefined)

/** Lists the keys and values of an issue's metadata. */
export function MetadataEntries({ metadata, wide = false }: MetadataEntriesProps) {
  return (
    <dl
      className={cn(
        'font-mono text-caption',
        wide ? 'grid grid-cols-[fit-content(40%)_minmax(0,1fr)] gap-x-6 gap-y-2' : 'flex flex-col gap-1.5',
      )}
    >
      {Object.entries(metadata).map(([key, value]) => (
        <div key={key} className={cn(wide && 'contents')}>
          <dt className="wrap-anywhere text-muted-foreground">{key}</dt>
          <dd className={cn('wrap-anywhere', wide ? 'whitespace-pre-wrap' : 'line-clamp-3')}>
            {shownValue(value, wide)}
          </dd>
        </div>
      ))}
    </dl>
  )
}
