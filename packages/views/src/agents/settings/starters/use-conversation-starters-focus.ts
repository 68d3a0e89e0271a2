import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useOptionalNavigation } from '../../../navigation/navigation-context.tsx'
import { CONVERSATION_STARTERS_FOCUS_FLASH_MS } from '../general-form-rules.ts'

const FOCUS = 'conversation_starters'

/**
 * For links that lead to an agent's starters: scrolls to them and highlights them for a moment. The link's parameter goes from the
 * address, so that a reload doesn't do it again, but the next click on such a link does.
 */
export function useConversationStartersFocus(agentId: string, enabled: boolean) {
  const navigation = useOptionalNavigation()
  const ref = useRef<HTMLDivElement>(null)
  const handled = useRef<string>(undefined)
  /** When the current highlight began. A new one starts its time again. */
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
