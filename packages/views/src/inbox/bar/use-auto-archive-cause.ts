import { type AutoArchiveReason, takeInboxAutoArchiveReason } from '@quorvel/core/inbox/auto-archive-notes.ts'
import { type InboxBarAction, takeInboxBarAction } from '@quorvel/core/inbox/bar-action-notes.ts'
import { type KeptInboxRow, reflects } from '@quorvel/core/inbox/kept/keep-open-row.ts'
import { issueDetailOptions } from '@quorvel/core/issues/refs/issue-detail.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useQueryClient } from '@tanstack/react-query'
import { useLayoutEffect, useState } from 'react'

interface AutoArchiveCause {
  /** The user's action in this window that has caused the archiving, if there is one. */
  cause: InboxBarAction | null
  reason: AutoArchiveReason | null
}

const none: AutoArchiveCause = { cause: null, reason: null }

/** Returns why the server has archived the open notification, if an action of the user has caused that. */
export function useAutoArchiveCause(settled: KeptInboxRow | null): AutoArchiveCause {
  const cache = useQueryClient()
  const ws = useWorkspaceId()
  const key = settled?.reason === 'archived' ? settled.key : null
  const [resolved, setResolved] = useState<AutoArchiveCause & { key: string }>()
  useLayoutEffect(() => {
    if (key === null) return
    // Reading these values also removes them. So both must be read, even if only one is needed.
    const reason = takeInboxAutoArchiveReason(key)
    const action = takeInboxBarAction(key)
    const issue = cache.getQueryData(issueDetailOptions(ws, key).queryKey)
    setResolved({ key, reason, cause: reason && action && reflects(issue, action) ? action : null })
  }, [cache, ws, key])
  return key !== null && resolved?.key === key ? resolved : none
}
