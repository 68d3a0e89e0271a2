import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Input } from '@quorvel/ui/components/input.tsx'
import { wasLastInputKey } from '@quorvel/ui/lib/last-input.ts'
import { useState, type KeyboardEvent } from 'react'

/** Returns the text that the user is typing. It is reset when the stored text changes. */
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
  /** A selector for elements that can receive the focus without committing the text. */
  keepsTextFor?: string
  label?: string
  disabled?: boolean
  className?: string
  onKeyDown?: (event: KeyboardEvent) => void
}

/** A text field for a filter's value. It commits on Enter and on blur, so that the page isn't filtered on every keystroke. */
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
      // A letter typed in the menu focuses the field, and must replace the old value instead of being appended.
      onFocus={({ currentTarget }) => wasLastInputKey() && currentTarget.select()}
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
