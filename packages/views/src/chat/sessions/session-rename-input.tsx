import { useT } from '@quorvel/core/lib/use-t.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { useOnClosed } from '@quorvel/ui/hooks/use-on-closed.ts'
import { contextMenuOrigin } from '@quorvel/ui/lib/context-menu-origin.ts'
import { keepKeysFromRow, stopPropagation } from '@quorvel/ui/lib/event-handlers.ts'
import { focusOnMount } from '@quorvel/ui/lib/focus-on-mount.ts'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { MAX_CHAT_TITLE_LENGTH } from './chat-title.ts'

interface SessionRenameInputProps {
  initialValue: string
  onSubmit: (value: string) => void
  onCancel: () => void
  /** Called after Enter or Escape, so that the caller can move the focus before this field unmounts. */
  onKey?: () => void
}

/**
 * The field that edits a chat's title in the list. Clicking outside the field saves the title, and so does scrolling its row away. Losing the
 * focus doesn't, because menus take the focus when the pointer moves over them.
 */
export function SessionRenameInput({ initialValue, onSubmit, onCancel, onKey }: SessionRenameInputProps) {
  const { t } = useT('chat')
  const field = useRef<HTMLInputElement>(null)
  // If nothing was typed, a colleague's rename in the meantime must not be undone.
  const [first] = useState(initialValue)
  const [value, setValue] = useState(first)
  const isOver = useRef(false)
  const end = () => {
    isOver.current = true
    if (value === first) onCancel()
    else onSubmit(value)
  }
  useOnClosed(() => {
    if (!isOver.current) end()
  })
  const submit = useEffectEvent(end)
  useEffect(() => {
    focusOnMount(field.current)
    const onPointerDown = ({ target }: PointerEvent) => {
      const origin = contextMenuOrigin(target)
      if (!(origin instanceof Node && field.current?.contains(origin))) submit()
    }
    document.addEventListener('pointerdown', onPointerDown, { capture: true })
    return () => document.removeEventListener('pointerdown', onPointerDown, { capture: true })
  }, [])
  return (
    <input
      ref={field}
      value={value}
      maxLength={MAX_CHAT_TITLE_LENGTH}
      aria-label={t(($) => $.session_history.row_rename_aria)}
      className="-mx-1 h-6 min-w-0 flex-1 rounded-xs bg-surface px-1 text-body outline-2 -outline-offset-1 outline-ring"
      onChange={(event) => setValue(event.target.value)}
      onClick={stopPropagation}
      onPointerDown={stopPropagation}
      onKeyDown={(event) => {
        keepKeysFromRow(event)
        if (isImeComposing(event.nativeEvent) || (event.key !== 'Enter' && event.key !== 'Escape')) return
        event.preventDefault()
        if (event.key === 'Enter') end()
        else {
          isOver.current = true
          onCancel()
        }
        onKey?.()
      }}
    />
  )
}
