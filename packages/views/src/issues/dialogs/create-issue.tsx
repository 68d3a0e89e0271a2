import { openIssueDraft } from '@quorvel/core/drafts/issue-draft-store.ts'
import { useState } from 'react'
import { CreateIssueDialogBody, type CreateIssueDialogProps } from '../create/create-issue-dialog-body.tsx'
import { type CreatePanelData, textOf } from '../create/create-issue-data.ts'
import { SourceContextCreateIssueDialog } from '../create/source-context/source-context-create-issue-dialog.tsx'
import { useIsolatedDraft } from '../create/use-isolated-draft.ts'

/** The dialog for creating an issue, either manually or with an agent. Closing it keeps the draft. */
export function CreateIssueDialog(props: CreateIssueDialogProps) {
  const data: CreatePanelData = props.data ?? {}
  const anchorCommentId = textOf(data.anchor_comment_id)
  const [draft] = useState(() => openIssueDraft())
  if (anchorCommentId) return <SourceContextCreateIssueDialog {...props} anchorCommentId={anchorCommentId} />
  if (data.refused?.id) return <RefusedIssueDialog {...props} />
  return <CreateIssueDialogBody {...props} draft={draft} />
}

/** Shows a refused issue while the user's own draft contains another one. */
function RefusedIssueDialog(props: CreateIssueDialogProps) {
  const draft = useIsolatedDraft(props)
  return draft && <CreateIssueDialogBody {...props} draft={draft} />
}
