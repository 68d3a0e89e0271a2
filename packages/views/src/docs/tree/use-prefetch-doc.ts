import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { docCommentsOptions, docDetailOptions } from '@quorvel/core/docs/doc-data.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useWS } from '@quorvel/core/realtime/ws-context.ts'
import { useQueryClient } from '@tanstack/react-query'
import { useCallback, useEffect, useRef } from 'react'
import { findDocSession } from '../live/doc-sessions.ts'
import { isLiveEditingOff, prefetchDocLive } from '../live/live-info.ts'

export const HOVER_INTENT_MS = 100

export interface DocLinkHandlers {
  onMouseEnter: () => void
  onMouseLeave: () => void
  onFocus: () => void
}

/**
 * Returns event handlers for links to documents. On hover they load what the page needs first: the text, the
 * discussions and the ticket for live editing.
 */
export function usePrefetchDoc(): (docId: string) => DocLinkHandlers {
  const cache = useQueryClient()
  const ws = useWorkspaceId()
  const { collabUrl } = useWS()
  const userId = useAuthStore(({ user }) => user?.id ?? '')
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => () => clearTimeout(timer.current), [])

  return useCallback(
    (docId) => {
      const prefetch = () => {
        void cache.prefetchQuery(docDetailOptions(ws, docId))
        void cache.prefetchQuery(docCommentsOptions(ws, docId))
        const target = { collabUrl, docId, userId }
        // Errors are ignored, because the page sends the request again.
        if (!isLiveEditingOff(collabUrl) && !findDocSession(target)) prefetchDocLive(target).catch(() => {})
      }
      return {
        onMouseEnter: () => {
          clearTimeout(timer.current)
          timer.current = setTimeout(prefetch, HOVER_INTENT_MS)
        },
        onMouseLeave: () => clearTimeout(timer.current),
        onFocus: prefetch,
      }
    },
    [cache, ws, collabUrl, userId],
  )
}
