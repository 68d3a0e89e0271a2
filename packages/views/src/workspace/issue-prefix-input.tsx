import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { Input, type InputProps } from '@quorvel/ui/components/input.tsx'
import { useState } from 'react'
import { normalizePrefix } from './slug.ts'

interface IssuePrefixInputProps extends Omit<InputProps, 'value' | 'onValueChange' | 'className'> {
  className?: string
  value: string
  /** Called with the normalised prefix. */
  onValueChange: (prefix: string) => void
}

/**
 * A field for an issue prefix. Until Enter is pressed or the field loses the focus, it contains the text as it was typed,
 * because the caret moves to the end when a field's value changes by itself. The style sheet shows small letters as
 * capitals.
 */
export function IssuePrefixInput({
  className = '',
  value,
  onValueChange,
  onBlur,
  onKeyDown,
  ...props
}: IssuePrefixInputProps) {
  const [typed, setTyped] = useState<string>()
  return (
    <Input
      {...props}
      className={`font-mono uppercase ${className}`}
      autoComplete="off"
      spellCheck={false}
      value={typed ?? value}
      onValueChange={(text) => {
        setTyped(text)
        onValueChange(normalizePrefix(text))
      }}
      onKeyDown={(event) => {
        if (event.key === 'Enter' && !isImeComposing(event.nativeEvent)) setTyped(undefined)
        onKeyDown?.(event)
      }}
      onBlur={(event) => {
        setTyped(undefined)
        onBlur?.(event)
      }}
    />
  )
}
