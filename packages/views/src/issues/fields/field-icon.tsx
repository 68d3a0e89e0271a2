/*
 * Draws the icon that `issueFields` holds for a field and passes the other props on.
 */
import type { LucideProps } from 'lucide-react'
import { type IssueField, issueFields } from './issue-fields.ts'

interface FieldIconProps extends LucideProps {
  field: IssueField
}

export function FieldIcon({ field, ...props }: FieldIconProps) {
  const { icon: Icon } = issueFields[field]
  return <Icon {...props} />
}
