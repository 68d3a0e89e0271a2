/*
 * These hooks turn cached outcomes of quick action generation into effects on the open chat. One
 * takes the pending marker out of the query cache once its expiry passes, and the other compares
 * the failure's `at` with the last one it saw for the same session. Both rely on entries that are
 * written to the cache elsewhere.
 */
import { writeEntry } from '@quorvel/core/cache/entries.ts'
import type { QuickActionsFailure, QuickActionsPending } from '@quorvel/core/chat/cache/appliers.ts'
import { chatKeys } from '@quorvel/core/chat/keys.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { skipToken, useQuery, useQueryClient } from '@tanstack/react-query'
import { useEffect, useEffectEvent, useRef } from 'react'
import { toast } from 'sonner'

/** Stops showing that suggestions are being generated if none have arrived in time. */
export function useQuickActionsPendingTimeout(sessionId: string, marker: QuickActionsPending | null | undefined): void {
  const cache = useQueryClient()
  useEffect(() => {
    if (!marker) return undefined
    const end = () =>
      writeEntry<QuickActionsPending | null>(cache, chatKeys.quickActionsPending(sessionId), (held) =>
        held && held.expires_at > Date.now() ? held : null,
      )
    // The extra 50 ms let the timer run after the expiry, as `end` keeps a marker that still lies
    // in the future. That same check spares a newer marker.
    const timer = setTimeout(end, Math.max(0, marker.expires_at - Date.now()) + 50)
    return () => clearTimeout(timer)
  }, [cache, sessionId, marker])
}

/**
 * Shows a toast if new suggestions could not be generated. Errors that occurred before the chat was opened are ignored.
 */
export function useQuickActionsFailureToast(sessionId: string): void {
  const { t } = useT('chat')
  const { data: failure } = useQuery<QuickActionsFailure>({
    queryKey: chatKeys.quickActionsFailure(sessionId),
    queryFn: skipToken,
  })
  const seen = useRef({ sessionId, at: failure?.at })
  const report = useEffectEvent(() => toast.error(t(($) => $.message_list.quick_actions_regenerate_failed)))
  const at = failure?.at
  useEffect(() => {
    // A change of session only sets a new baseline, so a failure already cached for the chat just
    // opened stays silent.
    const isNew = seen.current.sessionId === sessionId && at !== undefined && at !== seen.current.at
    seen.current = { sessionId, at }
    if (isNew) report()
  }, [sessionId, at])
}
