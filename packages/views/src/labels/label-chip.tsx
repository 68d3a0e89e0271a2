import { labelColor, labelTextColor, paletteSlot } from '@quorvel/core/appearance/palette.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { IssueLabel } from '@quorvel/core/types/issue.ts'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { clipsContent } from '@quorvel/ui/components/truncated-tooltip.tsx'
import { X } from 'lucide-react'
import type { CSSProperties } from 'react'

export interface LabelChipProps {
  label: Pick<IssueLabel, 'name' | 'color'>
  /** Shows a remove button at the end. */
  onRemove?: () => void
  /** Wraps a long name instead of truncating it. */
  fullName?: boolean
  className?: string
}

/** Mixes the label's colour with the background, so that the text on it stays readable. */
const backgroundClass = {
  dark: 'bg-[oklch(from_var(--label-color)_clamp(.64,l,.82)_calc(c*.62)_h)]',
  light: 'bg-[oklch(from_var(--label-color)_clamp(.38,l,.54)_calc(c*.62)_h)]',
}

/** The chip of a label. */
export function LabelChip({ label: { name, color }, onRemove, fullName = false, className }: LabelChipProps) {
  const textColor = labelTextColor(color)
  const text = textColor === labelTextColor('#ffffff') ? 'dark' : 'light'
  const style = {
    // Validated, because themes use this variable anywhere in CSS.
    '--label-color': labelColor(color),
    '--label-foreground': `var(--label-chip-color, ${textColor})`,
  } as CSSProperties
  const shownName = <span className={fullName ? 'py-0.5 wrap-anywhere' : 'max-w-48 truncate leading-4'}>{name}</span>
  return (
    <span
      data-slot="label-chip"
      data-qv="label-chip"
      data-color={color}
      data-palette={paletteSlot(color) ?? undefined}
      data-text={text}
      style={style}
      className={cn(
        'group/chip relative inline-flex max-w-full min-w-0 items-center gap-0.5 rounded-label px-1.5 text-micro text-(--label-foreground)',
        fullName ? 'min-h-[18px]' : 'h-[18px]',
        backgroundClass[text],
        className,
      )}
    >
      {fullName ? shownName : <DeferredTooltip trigger={shownName} content={name} shouldOpen={clipsContent} />}
      {onRemove && <RemoveButton name={name} onRemove={onRemove} />}
    </span>
  )
}

/**
 * The button covers the end of the name and the gap after the chip, so that the chip keeps its width on hover, and a
 * click in the middle of a short name doesn't remove the label.
 */
const removeButtonClass = cn(
  'pointer-events-auto absolute inset-y-0 -right-1 flex items-center rounded-label bg-inherit px-0.5 opacity-0',
  'group-hover/chip:opacity-100 focus-visible:opacity-100',
  'pointer-coarse:static pointer-coarse:-mr-1 pointer-coarse:opacity-100',
)

function RemoveButton({ name, onRemove }: { name: string; onRemove: () => void }) {
  const { t } = useT('labels')
  const action = t(($) => $.remove_label, { name })
  return (
    <DeferredTooltip
      content={action}
      trigger={
        <button
          type="button"
          aria-label={action}
          className={removeButtonClass}
          // Prevents the surrounding card or row from handling the click.
          onPointerDown={(event) => event.stopPropagation()}
          onKeyDown={(event) => event.stopPropagation()}
          onClick={(event) => {
            event.preventDefault()
            event.stopPropagation()
            onRemove()
          }}
        >
          <X size={12} aria-hidden />
        </button>
      }
    />
  )
}
