import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Input } from '@quorvel/ui/components/input.tsx'
import { useState, type KeyboardEvent } from 'react'

/** What somebody is typing. It starts again from the stored text whenever that changes. */
export function useTypedText(stored: string): [string, (typed: string) => void] {
  const [held, setHeld] = useState({ stored, typed: stored })
  if (held.stored !== stored) setHeld({ stored, typed: stored })
  return [held.stored === stored ? held.typed : stored, (typed) => setHeld({ stored, typed })]
}

interface TypedBoxProps {
  kind: 'text' | 'number' | 'date' | 'url'
  typed: string
  onType: (typed: string) => void
  onCommit: () => void
  /** Selects elements to which the focus can move without a commit. */
  keepsTextFor?: string
  label?: string
  disabled?: boolean
  className?: string
  onKeyDown?: (event: KeyboardEvent) => void
}

/** A field for a value to filter by. It commits on Enter and when it loses the focus, so that no keystroke filters the page. */
export function TypedBox({ kind, typed, onType, onCommit, keepsTextFor, label, onKeyDown, ...props }: TypedBoxProps) {
  const { t } = useT('issues')
  const placeholders = {
    url: t(($) => $.pickers.custom_property.url_placeholder),
    number: t(($) => $.pickers.custom_property.number_placeholder),
  }
  const placeholder =
    placeholders[kind as keyof typeof placeholders] ?? t(($) => $.pickers.custom_property.value_placeholder)
  return (
    <Input
      type={kind === 'number' || kind === 'date' ? kind : 'text'}
      {...(kind === 'number' && { step: 'any', inputMode: 'decimal' })}
      placeholder={placeholder}
      aria-label={label ?? placeholder}
      value={typed}
      onChange={(event) => onType(event.target.value)}
      onKeyDown={(event) => {
        onKeyDown?.(event)
        if (event.key === 'Enter' && !isImeComposing(event.nativeEvent)) onCommit()
      }}
      onBlur={({ relatedTarget }) => {
        if (!keepsTextFor || !relatedTarget?.closest(keepsTextFor)) onCommit()
      }}
      {...props}
    />
  )
}
