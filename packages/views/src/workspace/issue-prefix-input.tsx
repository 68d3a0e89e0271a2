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
    onValueChange={(text) => onValueChange(normalizePrefix(text))}
  />
)
