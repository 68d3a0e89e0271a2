import { ApiError } from '@quorvel/core/api/api-error.ts'
import { hasDraftContent } from '@quorvel/core/drafts/issue-draft.ts'
import { useIssueDraftStore } from '@quorvel/core/drafts/issue-draft-store.ts'
import { type SentIssue, useSentIssueStore } from '@quorvel/core/drafts/sent-issue-store.ts'
import { claimedTexts } from '@quorvel/core/drafts/text-claims.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useCallback, useEffect } from 'react'
import { toast } from 'sonner'
import { useModalStore } from '../../modals/modal-store.ts'
import type { CreatePanelData, RefusedIssue } from './create-issue-data.ts'

const noData = {}

/** Opens the dialog again with a refused issue. */
export function reopenIssue(id: string): void {
  const { issues, drop } = useSentIssueStore.getState()
  const { [id]: issue } = issues
  if (!issue) return
  const { draft, data, refusal } = issue
  const { hasDraft, isolation, changeDraft } = useIssueDraftStore.getState()
  // A sub-issue from a comment always has a separate draft.
  const isFormFree = !hasDraft() && isolation === undefined && !('anchor_comment_id' in data)
  if (isFormFree) {
    changeDraft(undefined, () => draft)
    drop(id)
  }
  const error = new ApiError(refusal?.message ?? '', refusal?.status ?? 0, '', refusal?.body)
  const refused: RefusedIssue = { error, ...(!isFormFree && { id, draft }) }
  useModalStore
    .getState()
    .open(draft.activeMode === 'agent' ? 'quick-create-issue' : 'create-issue', { ...data, refused })
}

/**
 * Shows a toast for each issue of the workspace that the server has refused, until the issue is sent or discarded. The dialog
 * doesn't open by itself, because the user may be about to type the next issue.
 */
export function RefusedIssues() {
  const ws = useWorkspaceId()
  const issues = useSentIssueStore((state) => state.issues)
  const { refused }: CreatePanelData = useModalStore(({ modal, data }) => (modal && data) || noData)
  useEffect(() => {
    if (ws) void refuseUnanswered()
  }, [ws])
  return Object.entries(issues).map(([id, issue]) => {
    const isOffered = issue.refusal && id !== refused?.id && hasDraftContent(issue.draft)
    return isOffered && <RefusedIssueToast key={id} id={id} issue={issue} />
  })
}

/** Issues whose window was closed before the server had responded count as refused. */
async function refuseUnanswered(): Promise<void> {
  const claimed = await claimedTexts()
  const { issues, keep } = useSentIssueStore.getState()
  for (const [id, issue] of Object.entries(issues))
    if (!issue.refusal && !claimed.has(id)) keep(id, { ...issue, refusal: { message: '' } })
}

function RefusedIssueToast({ id, issue }: { id: string; issue: SentIssue }): null {
  const showRefusal = useRefusalToast()
  useEffect(() => {
    const shown = showRefusal(issue, () => reopenIssue(id))
    return () => void toast.dismiss(shown)
  }, [id, issue, showRefusal])
  return null
}

/** Returns a function that shows why an issue was refused. `keepEditing` runs for the toast's button. */
export function useRefusalToast() {
  const { t } = useT('modals')
  const { t: ofKit } = useT('ui')
  return useCallback(
    ({ draft: { manual, agent }, refusal }: SentIssue, keepEditing: () => void) =>
      toast.error(refusal?.message || t(($) => $.create_issue.toast_failed), {
        description: manual.title || agent.prompt,
        duration: Infinity,
        dismissible: false,
        action: { label: ofKit(($) => $.kit.discard.keep), onClick: keepEditing },
      }),
    [t, ofKit],
  )
}
