import type { IssueLabel } from '@quorvel/core/types/issue.ts'
import { LabelChip } from '../../labels/label-chip.tsx'
import { RestCount } from './rest-count.tsx'

interface LabelChipsProps {
  labels: readonly IssueLabel[]
  max: number
}

/** The first labels, and how many there are beside them. They stand in the row of chips around them, without a box of their own. */
export const LabelChips = ({ labels, max }: LabelChipsProps) => (
  <>
    {labels.slice(0, max).map((label) => (
      <LabelChip key={label.id} label={label} />
    ))}
    <RestCount count={labels.length - max} />
  </>
)
