import type { ChatSession } from '@quorvel/core/types/chat.ts'
import { useCallback, useEffect, useRef, useState } from 'react'

const FLASH_MS = 1600

/**
 * Returns the ids of chats whose run has just ended with an unread reply. The list highlights them for a short time.
 */
export function useCompletedFlash(sessions: readonly ChatSession[], inFlight: ReadonlyMap<string, unknown>) {
  const [completedFlashIds, setCompletedFlashIds] = useState<ReadonlySet<string>>(() => new Set())
  const previousInFlightRef = useRef(new Set<string>())
  const timers = useRef(new Map<string, ReturnType<typeof setTimeout>>())
  useEffect(() => {
    for (const { id, has_unread } of sessions) {
      if (!previousInFlightRef.current.has(id) || inFlight.has(id) || !has_unread) continue
      setCompletedFlashIds((ids) => new Set(ids).add(id))
      clearTimeout(timers.current.get(id))
      const end = () => setCompletedFlashIds((ids) => new Set([...ids].filter((held) => held !== id)))
      timers.current.set(id, setTimeout(end, FLASH_MS))
    }
    previousInFlightRef.current = new Set(inFlight.keys())
  }, [sessions, inFlight])
  useEffect(() => {
    const running = timers.current
    return () => {
      for (const timer of running.values()) clearTimeout(timer)
    }
  }, [])
  /** Call it when the user stops a chat's run. Otherwise the chat would be highlighted as completed. */
  const ignoreNextEnd = useCallback((sessionId: string) => void previousInFlightRef.current.delete(sessionId), [])
  return { completedFlashIds, ignoreNextEnd }
}
