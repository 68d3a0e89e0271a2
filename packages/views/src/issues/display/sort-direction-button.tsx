/*
 * Renders an icon button whose arrows are the same for both directions, so only `label` tells
 * which one applies.
 */
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { ArrowUpDown } from 'lucide-react'

interface SortDirectionButtonProps {
  /** The name of the current direction, from `sortDirectionLabelKey`. */
  label: string
  onClick: () => void
}

export const SortDirectionButton = ({ label, onClick }: SortDirectionButtonProps) => (
  <IconButton variant="outline" label={label} tooltipSide="bottom" onClick={onClick}>
    <ArrowUpDown />
  </IconButton>
)
