import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { useWS } from '@quorvel/core/realtime/ws-context.ts'
import { useEffect, useMemo, useState } from 'react'
import { findDocSession } from '../live/doc-sessions.ts'
import { isLiveEditingOff, peekDocLive, prefetchDocLive, type LiveTarget } from '../live/live-info.ts'

const LIVE_INFO_WAIT_MS = 400

const isKnown = (target: LiveTarget) =>
  isLiveEditingOff(target.collabUrl) ||
  peekDocLive(target) !== undefined ||
  findDocSession(target)?.getState().ready === true

/**
 * Whether the page knows if the document can be edited live. Waiting briefly for that avoids showing a read-only text that the editor
 * replaces a moment later. Stays true for the document, because the cached response expires while the editor is mounted.
 */
export function useLiveInfoSettled(docId: string): boolean {
  const { collabUrl } = useWS()
  const userId = useAuthStore(({ user }) => user?.id ?? '')
  const target = useMemo(() => ({ collabUrl, docId, userId }), [collabUrl, docId, userId])
  const [settledId, setSettledId] = useState<string>()
  const isSettled = settledId === docId
  // Not only on mount, because the page stays mounted when another document is opened.
  if (!isSettled && isKnown(target)) setSettledId(docId)

  useEffect(() => {
    if (isSettled) return undefined
    let isCurrent = true
    const settle = () => isCurrent && setSettledId(target.docId)
    const wait = setTimeout(settle, LIVE_INFO_WAIT_MS)
    prefetchDocLive(target).then(settle, settle)
    return () => {
      isCurrent = false
      clearTimeout(wait)
    }
  }, [isSettled, target])
  return isSettled
}
