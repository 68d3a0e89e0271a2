import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useOptionalNavigation } from '../../../navigation/navigation-context.tsx'
import { CONVERSATION_STARTERS_FOCUS_FLASH_MS } from '../general-form-rules.ts'

const FOCUS = 'conversation_starters'

/**
 * Scrolls to an agent's conversation starters and briefly highlights them if the URL has the parameter `focus`. The
 * parameter is then removed, so that a reload doesn't repeat this, but another click on the link does.
 */
export function useConversationStartersFocus(agentId: string, enabled: boolean) {
  const navigation = useOptionalNavigation()
  const ref = useRef<HTMLDivElement>(null)
  const handled = useRef<string>(undefined)
  /** When the current highlight started. Undefined if there is none. A new value restarts the timer. */
  const [flashedAt, setFlashedAt] = useState<number>()
  const isAsked = enabled && navigation?.searchParams.get('focus') === FOCUS

  const arrive = useEffectEvent((id: string) => {
    if (!navigation || handled.current === id) return
    handled.current = id
    ref.current?.scrollIntoView({ block: 'nearest' })
    setFlashedAt(performance.now())
    const params = new URLSearchParams(navigation.searchParams)
    params.delete('focus')
    navigation.replace(params.size > 0 ? `${navigation.pathname}?${params}` : navigation.pathname)
  })
  useEffect(() => {
    if (isAsked) arrive(agentId)
    else handled.current = undefined
  }, [isAsked, agentId])
  useEffect(() => {
    if (flashedAt === undefined) return undefined
    const timer = setTimeout(() => setFlashedAt(undefined), CONVERSATION_STARTERS_FOCUS_FLASH_MS)
    return () => clearTimeout(timer)
  }, [flashedAt])
  return { ref, focused: flashedAt !== undefined }
}
