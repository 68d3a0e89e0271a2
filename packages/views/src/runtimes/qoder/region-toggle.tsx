import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { QoderRegion } from '@quorvel/core/runtimes/qoder-connection.ts'
import { SegmentIndicator } from '@quorvel/ui/components/segment-indicator.tsx'

const REGIONS: readonly QoderRegion[] = ['global', 'cn']

interface RegionToggleProps {
  value: QoderRegion
  /** Also called when the selected region is clicked again. */
  onChange: (region: QoderRegion) => void
  disabled: boolean
  /** The id of the element that labels the toggle. */
  labelledBy: string
}

/** Selects the region of the hosted agent service. */
export function RegionToggle({ value, onChange, disabled, labelledBy }: RegionToggleProps) {
  const { t } = useT('runtimes')
  return (
    <div
      role="radiogroup"
      aria-labelledby={labelledBy}
      className="relative isolate grid grid-cols-2 gap-0.5 rounded-button bg-muted p-0.5 [anchor-scope:--chosen]"
    >
      <SegmentIndicator />
      {REGIONS.map((region) => (
        <button
          key={region}
          type="button"
          role="radio"
          aria-checked={region === value}
          disabled={disabled}
          onClick={() => onChange(region)}
          className={cn(
            'h-7 rounded-button-sm text-label text-muted-foreground hover:text-foreground disabled:opacity-50',
            'aria-checked:text-foreground aria-checked:[anchor-name:--chosen]',
          )}
        >
          {t(($) => $.qoder[`region_${region}`])}
        </button>
      ))}
    </div>
  )
}
