import { Search, X } from 'lucide-react'
import type { ReactNode } from 'react'
import { KEEPS_TEXT } from '../lib/typed-text.ts'
import { IconButton } from './icon-button.tsx'
import { InputGroup, InputGroupAddon, InputGroupInput } from './input-group.tsx'
import type { InputProps } from './input.tsx'

export interface SearchFieldProps extends Omit<InputProps, 'className' | 'aria-label'> {
  /** The field's accessible name. It is also the placeholder, unless `placeholder` is set. */
  label: string
  /** Class names for the box around the field, not for the input itself. */
  className?: string
  /** Rendered at the end of the field, such as a button that clears the text. */
  children?: ReactNode
}

export const SearchField = ({ label, className, children, ...props }: SearchFieldProps) => (
  <InputGroup className={className}>
    <InputGroupAddon>
      <Search size={14} aria-hidden />
    </InputGroupAddon>
    <InputGroupInput aria-label={label} placeholder={label} {...KEEPS_TEXT} {...props} />
    {children}
  </InputGroup>
)

interface SearchClearButtonProps {
  label: string
  onClear: () => void
}

/** Clears the search field and focuses it, so that the next search can be typed at once. */
export const SearchClearButton = ({ label, onClear }: SearchClearButtonProps) => (
  <InputGroupAddon align="inline-end">
    <IconButton
      label={label}
      tooltipSide="bottom"
      size="icon-xs"
      className="size-5"
      onClick={({ currentTarget }) => {
        currentTarget.closest('[data-slot=input-group]')?.querySelector('input')?.focus()
        onClear()
      }}
    >
      <X size={14} />
    </IconButton>
  </InputGroupAddon>
)
