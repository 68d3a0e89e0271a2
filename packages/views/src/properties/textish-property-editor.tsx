import { Input } from '@quorvel/ui/components/input.tsx'
import { useState } from 'react'
import type { PropertyInputProps } from './custom-property-value-input.tsx'
import { OpenLinkButton } from './open-link-button.tsx'
import { useValuePlaceholder } from './use-value-placeholder.ts'
import { ValuePopover } from './value-popover.tsx'

const textOf = (value: unknown): string =>
  value === undefined || value === null ? '' : typeof value === 'string' ? value : JSON.stringify(value)

/** Edits a text, number or address on one line. */
export function TextishPropertyEditor({ property, value, onChange, emptyRow: _, ...place }: PropertyInputProps) {
  const saved = textOf(value)
  const [typed, setTyped] = useState({ text: saved, saved, open: place.open })
  // Shows changes from elsewhere until the person has typed something.
  const isUntouched = typed.text === typed.saved
  if (typed.open !== place.open || (typed.saved !== saved && isUntouched))
    setTyped({ text: saved, saved, open: place.open })

  const placeholder = useValuePlaceholder(property.type)
  const isNumber = property.type === 'number'
  const submit = () => {
    const text = typed.text.trim()
    const next = isNumber ? Number(text) : text
    if (text === '') {
      if (saved !== '') void onChange(undefined)
    } else if (Number.isNaN(next)) return
    else void onChange(next)
    place.onOpenChange(false)
  }
  return (
    <ValuePopover {...place}>
      <form
        className="flex items-center gap-1"
        onSubmit={(event) => {
          event.preventDefault()
          submit()
        }}
      >
        <Input
          type={isNumber ? 'number' : 'text'}
          {...(isNumber && { step: 'any', inputMode: 'decimal' as const })}
          aria-label={property.name}
          placeholder={placeholder}
          value={typed.text}
          onChange={({ currentTarget }) => setTyped({ ...typed, text: currentTarget.value })}
        />
        {property.type === 'url' && typeof value === 'string' && <OpenLinkButton address={value} />}
      </form>
    </ValuePopover>
  )
}
