import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { useNavigation } from '../../navigation/navigation-context.tsx'

interface ChatAddress {
  activeSessionId: string | null
  onShowSession: (sessionId: string) => void
  onStartWithAgent: (agentId: string) => void
}

/**
 * Synchronises the URL of the chat page with the open chat. If the URL contains no chat, the last open one is shown.
 * Returns false during the first render, when the chat of the URL isn't open yet.
 */
export function useChatAddress({ activeSessionId, onShowSession, onStartWithAgent }: ChatAddress): boolean {
  const { searchParams, replace } = useNavigation()
  const paths = useWorkspacePaths()
  const addressed = searchParams.get('session') || null
  const withAgent = searchParams.get('agent') || null
  const lastAddressed = useRef<string | null>(undefined)
  const lastAgent = useRef<string | null>(null)
  const sync = useEffectEvent((sessionId: string | null, agentId: string | null, openId: string | null) => {
    const hasMoved = lastAddressed.current !== sessionId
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
    } else if (sessionId !== openId) replace(openId ? paths.chatSession(openId) : paths.chat())
  })
  const [isOpened, setOpened] = useState(false)
  // A layout effect, so that the previous chat isn't visible for a moment.
  useLayoutEffect(() => {
    sync(addressed, withAgent, activeSessionId)
    setOpened(true)
  }, [addressed, withAgent, activeSessionId])
  return isOpened
}
