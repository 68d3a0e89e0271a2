import type { IssueLabel } from '@quorvel/core/types/issue.ts'
import { LabelChip } from '../../labels/label-chip.tsx'
import { RestCount } from './rest-count.tsx'

interface LabelChipsProps {
  labels: readonly IssueLabel[]
  max: number
}

/** Shows the first `max` labels and the number of the others. Renders a fragment, so that the chips become part of the surrounding row. */
export const LabelChips = ({ labels, max }: LabelChipsProps) => (
  <>
    {labels.slice(0, max).map((label) => (
      <LabelChip key={label.id} label={label} />
    ))}
    <RestCount count={labels.length - max} />
  </>
)
