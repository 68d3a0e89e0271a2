import { Search } from 'lucide-react'
import type { ReactNode } from 'react'
import { InputGroup, InputGroupAddon, InputGroupInput } from './input-group.tsx'
import type { InputProps } from './input.tsx'

export interface SearchFieldProps extends Omit<InputProps, 'className' | 'aria-label'> {
  /** The accessible name, and by default the placeholder. */
  label: string
  /** For the box around the field. */
  className?: string
  /** Shown after the text, such as a button that clears it. */
  children?: ReactNode
}

export const SearchField = ({ label, className, children, ...props }: SearchFieldProps) => (
  <InputGroup className={className}>
    <InputGroupAddon>
      <Search size={14} aria-hidden />
    </InputGroupAddon>
    <InputGroupInput aria-label={label} placeholder={label} {...props} />
    {children}
  </InputGroup>
)
