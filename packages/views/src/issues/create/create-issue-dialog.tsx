import { openIssueDraft } from '@quorvel/core/drafts/issue-draft-store.ts'
import { useState } from 'react'
import { CreateIssueDialogBody, type CreateIssueDialogProps } from './create-issue-dialog-body.tsx'
import { textOf } from './create-issue-data.ts'
import { SourceContextCreateIssueDialog } from './source-context/source-context-create-issue-dialog.tsx'

/** The dialog for creating an issue, either manually or with an agent. Closing it keeps the draft. */
export function CreateIssueDialog(props: CreateIssueDialogProps) {
  const anchorCommentId = textOf(props.data?.['anchor_comment_id'])
  const [draft] = useState(openIssueDraft)
  if (anchorCommentId) return <SourceContextCreateIssueDialog {...props} anchorCommentId={anchorCommentId} />
  return <CreateIssueDialogBody {...props} draft={draft} />
}
