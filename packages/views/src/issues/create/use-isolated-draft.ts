import { hasDraftContent } from '@quorvel/core/drafts/issue-draft.ts'
import { openIssueDraft, type OpenIssueDraft, useIssueDraftStore } from '@quorvel/core/drafts/issue-draft-store.ts'
import { useSentIssueStore } from '@quorvel/core/drafts/sent-issue-store.ts'
import { useEffectEvent, useLayoutEffect, useState } from 'react'
import type { CreateIssueDialogProps } from './create-issue-dialog-body.tsx'
import { type CreatePanelData, textOf } from './create-issue-data.ts'

/**
 * Returns a separate draft for this dialog. Null until the user's own draft has been saved. A refused issue stays stored with
 * all changes, until its text is deleted.
 */
export function useIsolatedDraft({ initialMode, data }: CreateIssueDialogProps): OpenIssueDraft | null {
  const [draft, setDraft] = useState<OpenIssueDraft | null>(null)
  const begin = useEffectEvent(() => {
    const { refused }: CreatePanelData = data ?? {}
    useIssueDraftStore.getState().beginIsolatedDraft(refused?.draft)
    const isolated = openIssueDraft(useIssueDraftStore.getState().isolation)
    const quote = refused ? undefined : textOf(data?.['quote'])
    if (quote && initialMode === 'agent') isolated.setAgent({ prompt: quote })
    else if (quote) isolated.setManual({ description: quote })
    setDraft(isolated)
    return refused?.id ? keepChanges(refused.id) : undefined
  })
  useLayoutEffect(() => {
    const end = begin()
    return () => {
      end?.()
      useIssueDraftStore.getState().endIsolatedDraft()
    }
  }, [])
  return draft
}

/** Stores the changes to a sent issue that the dialog shows again. */
function keepChanges(id: string): () => void {
  const stop = useIssueDraftStore.subscribe(({ draft }) => {
    const { issues, keep } = useSentIssueStore.getState()
    const { [id]: issue } = issues
    if (issue) keep(id, { ...issue, draft })
  })
  return () => {
    stop()
    if (!hasDraftContent(useIssueDraftStore.getState().draft)) useSentIssueStore.getState().drop(id)
  }
}
