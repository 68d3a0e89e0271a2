/*
 * Renders the issue title as plain text first and swaps in an editor after the first paint. Both
 * variants sit in the same heading with the same class, so the swap keeps the element and its
 * styling.
 */
import { useIsPainted } from '@quorvel/core/lib/use-is-painted.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { TitleEditor, TitleText } from '../../editor/title-editor.tsx'
import { UnsavedTextNotice } from '../../editor/unsaved-text/unsaved-text-notice.tsx'
import { useTitleEdit } from '../../editor/unsaved-text/use-title-edit.ts'
import { useIssueText } from './use-issue-text.ts'
import type { UpdateIssueFields } from './use-update-issue-fields.ts'

interface IssueTitleProps {
  issue: Issue
  update: UpdateIssueFields
  className: string
}

/** The title, edited in place and saved on blur. */
export function IssueTitle({ issue: { title }, issue, update, className }: IssueTitleProps) {
  // One edit state feeds both parts: its saves drive the editor's callbacks, and the notice below
  // reads the same object.
  const edited = useIssueText(issue, 'title', update)
  const callbacks = useTitleEdit(edited.saves, title)
  // The first paint doesn't wait for the editor.
  const isWritable = useIsPainted()
  return (
    <>
      <h1>
        {isWritable ? (
          <TitleEditor isRequired defaultValue={title} className={className} {...callbacks} />
        ) : (
          <TitleText title={title} className={className} />
        )}
      </h1>
      <UnsavedTextNotice edited={edited} />
    </>
  )
}
