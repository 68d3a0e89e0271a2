import { type AutoArchiveReason, takeInboxAutoArchiveReason } from '@quorvel/core/inbox/auto-archive-notes.ts'
import { type InboxBarAction, takeInboxBarAction } from '@quorvel/core/inbox/bar-action-notes.ts'
import { type KeptInboxRow, reflects } from '@quorvel/core/inbox/kept/keep-open-row.ts'
import { issueDetailOptions } from '@quorvel/core/issues/refs/issue-detail.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useQueryClient } from '@tanstack/react-query'
import { useLayoutEffect, useState } from 'react'

interface AutoArchiveCause {
  /** What the reader did in this window. */
  cause: InboxBarAction | null
  reason: AutoArchiveReason | null
}

const none: AutoArchiveCause = { cause: null, reason: null }

/** Why the server archived the open notification, if something the reader did has brought it about. */
export function useAutoArchiveCause(settled: KeptInboxRow | null): AutoArchiveCause {
  const cache = useQueryClient()
  const ws = useWorkspaceId()
  const key = settled?.reason === 'archived' ? settled.key : null
  const [resolved, setResolved] = useState<AutoArchiveCause & { key: string }>()
  useLayoutEffect(() => {
    if (key === null) return
    // Both are told once, whether or not they explain anything.
    const reason = takeInboxAutoArchiveReason(key)
    const action = takeInboxBarAction(key)
    const issue = cache.getQueryData(issueDetailOptions(ws, key).queryKey)
    setResolved({ key, reason, cause: reason && action && reflects(issue, action) ? action : null })
  }, [cache, ws, key])
  return key !== null && resolved?.key === key ? resolved : none
}
