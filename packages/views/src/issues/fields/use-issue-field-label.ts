import { useT } from '@quorvel/core/lib/use-t.ts'
import { type IssueField, issueFields } from './issue-fields.ts'

/** Returns a function that names a field in the user's language. */
export function useIssueFieldLabel(): (field: IssueField) => string {
  const { t } = useT('issues')
  return (field) => t(($) => $.detail[issueFields[field].label])
}
