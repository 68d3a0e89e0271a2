/*
 * Wraps a toggle in a tooltip that shows its label and, if there is a chord, the keycaps. The same
 * label names the button for screen readers, and the remaining props go to the toggle last, so a
 * caller can override its size.
 */
import type { ShortcutChord } from '@quorvel/core/shortcuts/shortcut-chord.ts'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { Toggle, type ToggleProps } from '@quorvel/ui/components/toggle.tsx'
import { ShortcutKeycaps } from '../../layout/keycaps/shortcut-keycaps.tsx'

interface ToolbarToggleProps extends ToggleProps {
  label: string
  /** The keyboard shortcut for the same action in the text. */
  chord?: ShortcutChord
}

export const ToolbarToggle = ({ label, chord, ...props }: ToolbarToggleProps) => (
  <TooltipHint label={label} shortcut={chord && <ShortcutKeycaps shortcut={chord} decorative />} sideOffset={8}>
    <Toggle size="sm" aria-label={label} {...props} />
  </TooltipHint>
)
