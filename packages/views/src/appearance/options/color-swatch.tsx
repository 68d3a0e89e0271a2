/*
 * Draws a round colour button that acts as one radio of a group: the parent provides the group and
 * the selection, and the label stays available to screen readers as hidden text.
 */
import { cn } from '@quorvel/core/lib/cn.ts'

interface ColorSwatchProps {
  label: string
  /** Any CSS colour. */
  color: string
  selected: boolean
  onSelect: () => void
}

/** A radio button for one colour. */
export const ColorSwatch = ({ label, color, selected, onSelect }: ColorSwatchProps) => (
  <button
    type="button"
    role="radio"
    aria-checked={selected}
    title={label}
    className={cn(
      'size-5 rounded-full border border-foreground/20',
      selected && 'ring-2 ring-foreground ring-offset-2 ring-offset-surface',
    )}
    style={{ backgroundColor: color }}
    onClick={onSelect}
  >
    <span className="sr-only">{label}</span>
  </button>
)
