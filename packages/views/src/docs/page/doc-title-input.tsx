import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { focusOnMount } from '@quorvel/ui/lib/focus-on-mount.ts'
import { pasteAsOneLine, toOneLine } from '@quorvel/ui/lib/one-line-text.ts'
import { KEEPS_TEXT } from '@quorvel/ui/lib/typed-text.ts'
import { useState, type KeyboardEvent } from 'react'
import { docTitleClass } from './doc-frame.tsx'

interface DocTitleInputProps {
  value: string
  placeholder: string
  ariaLabel: string
  /** Focuses the field on mount. For new documents, which have no title yet. */
  focusAtStart?: boolean
  onChange: (title: string) => void
  onBlur?: () => void
  /** Called after Enter has ended the edit. */
  onEnter?: () => void
}

/** The field for a document's title. Long titles wrap, but can't contain line breaks. Enter and Escape end the edit. */
export function DocTitleInput(props: DocTitleInputProps) {
  const { value, placeholder, ariaLabel, focusAtStart, onChange, onBlur, onEnter } = props
  const [isNew] = useState(focusAtStart)

  const onKeyDown = (event: KeyboardEvent<HTMLTextAreaElement>) => {
    if (isImeComposing(event.nativeEvent) || (event.key !== 'Enter' && event.key !== 'Escape')) return
    event.preventDefault()
    event.stopPropagation()
    event.currentTarget.blur()
    if (event.key === 'Enter') onEnter?.()
  }
  return (
    <textarea
      {...KEEPS_TEXT}
      ref={isNew ? focusOnMount : undefined}
      rows={1}
      maxLength={300}
      value={value}
      placeholder={placeholder}
      aria-label={ariaLabel}
      onChange={({ currentTarget }) => onChange(toOneLine(currentTarget.value))}
      onPaste={pasteAsOneLine}
      onKeyDown={onKeyDown}
      onBlur={onBlur}
      className={`${docTitleClass} block field-sizing-content w-full resize-none overflow-hidden bg-transparent outline-none placeholder:text-faint-foreground`}
    />
  )
}
