import { openIssueDraft } from '@quorvel/core/drafts/issue-draft-store.ts'
import { useState } from 'react'
import { CreateIssueDialogBody, type CreateIssueDialogProps } from './create-issue-dialog-body.tsx'
import { textOf } from './create-issue-data.ts'
import { SourceContextCreateIssueDialog } from './source-context/source-context-create-issue-dialog.tsx'

/** Creates issues, by hand or through an agent. Unsent work is kept in the draft, so closing the dialog loses nothing. */
export function CreateIssueDialog(props: CreateIssueDialogProps) {
  const anchorCommentId = textOf(props.data?.['anchor_comment_id'])
  const [draft] = useState(openIssueDraft)
  if (anchorCommentId) return <SourceContextCreateIssueDialog {...props} anchorCommentId={anchorCommentId} />
  return <CreateIssueDialogBody {...props} draft={draft} />
}
