import { Input, type InputProps } from '@quorvel/ui/components/input.tsx'
import { normalizePrefix } from './slug.ts'

interface IssuePrefixInputProps extends Omit<InputProps, 'value' | 'onValueChange' | 'className'> {
  className?: string
  value: string
  /** Called with the normalised prefix. */
  onValueChange: (prefix: string) => void
}

export const IssuePrefixInput = ({ className = '', onValueChange, ...props }: IssuePrefixInputProps) => (
  <Input
    {...props}
    className={`font-mono ${className}`}
    autoComplete="off"
    spellCheck={false}
    onChange={({ currentTarget: field }) => {
      const caret = normalizePrefix(field.value.slice(0, field.selectionStart ?? undefined)).length
      const prefix = normalizePrefix(field.value)
      // If React wrote the prefix into the field, the caret would jump to its end.
      field.value = prefix
      field.setSelectionRange(caret, caret)
      onValueChange(prefix)
    }}
  />
)
