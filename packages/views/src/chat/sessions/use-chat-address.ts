import { DRAFT_NEW_SESSION, useChatDraftStore } from '@quorvel/core/chat/chat-draft-store.ts'
import { useChatStore } from '@quorvel/core/chat/chat-store.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useEffect, useEffectEvent, useRef } from 'react'
import { useNavigation } from '../../navigation/navigation-context.tsx'

interface ChatAddress {
  activeSessionId: string | null
  /** Null opens the composer for a new chat. */
  onShowSession: (sessionId: string | null) => void
  onStartWithAgent: (agentId: string) => void
}

/**
 * Synchronises the URL of the chat page with the open chat. If the URL contains no chat, the last open one is shown.
 */
export function useChatAddress({ activeSessionId, onShowSession, onStartWithAgent }: ChatAddress): void {
  const { searchParams, replace } = useNavigation()
  const paths = useWorkspacePaths()
  const addressed = searchParams.get('session') || null
  const withAgent = searchParams.get('agent') || null
  const lastAddressed = useRef<string | null>(undefined)
  const lastAgent = useRef<string | null>(null)
  /** Whether the page was hidden. The open chat may have changed since, because all tabs share it. */
  const wasHidden = useRef(false)
  useEffect(() => () => void (wasHidden.current = true), [])
  const sync = useEffectEvent((sessionId: string | null, agentId: string | null) => {
    // Read from the store, because `activeSessionId` can be outdated after the page was hidden.
    const openId = useChatStore.getState()?.activeSessionId ?? null
    const isShownAgain = wasHidden.current
    wasHidden.current = false
    const hasMoved = isShownAgain || lastAddressed.current !== sessionId
    lastAddressed.current = sessionId
    const isNewAgent = lastAgent.current !== agentId
    lastAgent.current = agentId
    if (agentId) {
      // The URL has already been handled and will change soon.
      if (!isNewAgent) return
      // The agent is removed from the URL, so that a reload doesn't start another chat.
      replace(paths.chat())
      onStartWithAgent(agentId)
    } else if (sessionId && hasMoved) {
      if (sessionId !== openId) onShowSession(sessionId)
    } else if (isShownAgain && openId && useChatDraftStore.getState().inputDrafts[DRAFT_NEW_SESSION]?.trim()) {
      onShowSession(null)
    } else if (sessionId !== openId) replace(openId ? paths.chatSession(openId) : paths.chat())
  })
  // oxlint-disable-next-line react/exhaustive-effect-dependencies -- also runs when another chat is opened
  useEffect(() => sync(addressed, withAgent), [addressed, withAgent, activeSessionId])
}
