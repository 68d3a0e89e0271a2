import { useT } from '@quorvel/core/lib/use-t.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import type { ChatSession } from '@quorvel/core/types/chat.ts'
import { useIsShownAgain } from '@quorvel/ui/hooks/use-is-shown-again.ts'
import { useOnClosed } from '@quorvel/ui/hooks/use-on-closed.ts'
import { contextMenuOrigin } from '@quorvel/ui/lib/context-menu-origin.ts'
import { stopPropagation } from '@quorvel/ui/lib/event-handlers.ts'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useRefusedName } from '../../platform/use-refused-name.tsx'
import { MAX_CHAT_TITLE_LENGTH } from './chat-title.ts'

interface SessionRenameInputProps {
  session: ChatSession
  onSubmit: (value: string) => void
  onCancel: () => void
}

/**
 * The field that edits a chat's title in the list. Clicking outside the field saves the title, and so does scrolling its row away. Losing the
 * focus doesn't, because menus take the focus when the pointer moves over them.
 */
export function SessionRenameInput({ session, onSubmit, onCancel }: SessionRenameInputProps) {
  const { t } = useT('chat')
  const field = useRef<HTMLInputElement>(null)
  const name = useRefusedName(session.id, session.title, field)
  const [value, setValue] = useState(name.initial)
  const isOver = useRef(false)
  const end = (isSubmitted: boolean) => {
    isOver.current = true
    if (name.shouldSave(value, isSubmitted)) onSubmit(value)
    else onCancel()
  }
  useOnClosed(() => {
    if (!isOver.current) end(false)
  })
  const submit = useEffectEvent(() => end(false))
  const isShownAgain = useIsShownAgain()
  useEffect(() => {
    if (!isShownAgain.current) {
      field.current?.focus()
      field.current?.select()
    }
    const onPointerDown = ({ target }: PointerEvent) => {
      const origin = contextMenuOrigin(target)
      if (!(origin instanceof Node && field.current?.contains(origin))) submit()
    }
    document.addEventListener('pointerdown', onPointerDown, { capture: true })
    return () => document.removeEventListener('pointerdown', onPointerDown, { capture: true })
  }, [isShownAgain])
  return (
    <>
      <input
        ref={field}
        value={value}
        aria-invalid={name.isRefused || undefined}
        maxLength={MAX_CHAT_TITLE_LENGTH}
        aria-label={t(($) => $.session_history.row_rename_aria)}
        className="-mx-1 h-6 min-w-0 flex-1 rounded-xs bg-surface px-1 text-body outline-2 -outline-offset-1 outline-ring"
        onChange={(event) => setValue(event.target.value)}
        onClick={stopPropagation}
        onPointerDown={stopPropagation}
        onKeyDown={(event) => {
          event.stopPropagation()
          if (isImeComposing(event.nativeEvent) || (event.key !== 'Enter' && event.key !== 'Escape')) return
          event.preventDefault()
          if (event.key === 'Enter') return end(true)
          isOver.current = true
          name.discard()
          onCancel()
        }}
      />
      {name.reason}
    </>
  )
}
