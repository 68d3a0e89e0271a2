import { draftValuesEqual, emptyIssueDraft, type IssueDraft } from '@quorvel/core/drafts/issue-draft.ts'
import { useIssueDraftStore } from '@quorvel/core/drafts/issue-draft-store.ts'
import { sourceContextPreviewOptions } from '@quorvel/core/issues/queries/source-context.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { CreateIssueDialogBody, type CreateIssueDialogProps } from '../create-issue-dialog-body.tsx'
import { type CreatePanelData, textOf } from '../create-issue-data.ts'
import { useIsolatedDraft } from '../use-isolated-draft.ts'

interface SourceContextCreateIssueDialogProps extends CreateIssueDialogProps {
  anchorCommentId: string
}

/** The parts of the draft that aren't typed: the selected values and the attached files. */
function choicesOf({ shared, manual }: IssueDraft) {
  const { priority, projectId, dueDate, attachments } = shared
  const { status, startDate, labelIds, propertyValues, assigneePick } = manual
  return { priority, projectId, dueDate, attachments, status, startDate, labelIds, propertyValues, assigneePick }
}

/** Creates a sub-issue from a comment. It has a separate draft, so that the user's unfinished issue isn't changed. */
export function SourceContextCreateIssueDialog({ anchorCommentId, ...dialog }: SourceContextCreateIssueDialogProps) {
  const draft = useIsolatedDraft(dialog)
  const { data, isFetching, isError, error, refetch } = useQuery(
    sourceContextPreviewOptions(useWorkspaceId(), anchorCommentId),
  )
  const [isExpanded, setExpanded] = useState(false)
  const { refused }: CreatePanelData = dialog.data ?? {}
  const quote = textOf(dialog.data?.['quote']) ?? ''
  const hasOwnText = useIssueDraftStore(({ draft: { manual, agent } }) =>
    [manual.title, manual.description, agent.prompt].some((text) => ![quote, ''].includes(text.trim())),
  )
  const hasOwnChoices = useIssueDraftStore(
    ({ draft: held, batchContinuationBaseline: begun = emptyIssueDraft() }) =>
      !draftValuesEqual(choicesOf(held), choicesOf(begun)),
  )
  if (!draft) return null
  return (
    <CreateIssueDialogBody
      {...dialog}
      draft={draft}
      isChanged={(hasOwnText || hasOwnChoices) && !refused}
      sourceContextExpanded={isExpanded}
      sourceContextData={{
        anchor_comment_id: anchorCommentId,
        ...(data && !isFetching && !isError && { source_context_preview: data }),
        source_context_loading: isFetching,
        source_context_failed: isError,
        source_context_error: error,
        source_context_refetch: refetch,
        source_context_expanded: isExpanded,
        source_context_on_expanded_change: setExpanded,
      }}
    />
  )
}
