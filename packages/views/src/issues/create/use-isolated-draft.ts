import type { IssueDraft } from '@quorvel/core/drafts/issue-draft.ts'
import { openIssueDraft, type OpenIssueDraft, useIssueDraftStore } from '@quorvel/core/drafts/issue-draft-store.ts'
import { useEffectEvent, useLayoutEffect, useState } from 'react'
import type { CreateIssueDialogProps } from './create-issue-dialog-body.tsx'
import { type CreatePanelData, textOf } from './create-issue-data.ts'

/** Returns the refused issue with which the dialog was opened, if it needs a separate draft. */
export const refusedDraftOf = (data: CreatePanelData | undefined): IssueDraft | undefined => data?.refused?.draft

/** Returns a separate draft for this dialog. Null until the user's own draft has been saved. */
export function useIsolatedDraft({ initialMode, data }: CreateIssueDialogProps): OpenIssueDraft | null {
  const [draft, setDraft] = useState<OpenIssueDraft | null>(null)
  const begin = useEffectEvent(() => {
    useIssueDraftStore.getState().beginIsolatedDraft(refusedDraftOf(data))
    const isolated = openIssueDraft(useIssueDraftStore.getState().isolation)
    const quote = textOf(data?.['quote'])
    if (quote && initialMode === 'agent') isolated.setAgent({ prompt: quote })
    else if (quote) isolated.setManual({ description: quote })
    setDraft(isolated)
  })
  useLayoutEffect(() => {
    begin()
    return () => useIssueDraftStore.getState().endIsolatedDraft()
  }, [])
  return draft
}
