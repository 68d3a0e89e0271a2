/*
 * Edits a single typed value in a popover. Enter and leaving the popover both submit the form,
 * which closes the popover first and sends the value afterwards. If the request fails, the text
 * and the reason are kept and shown on the next opening.
 */
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { FieldError } from '@quorvel/ui/components/field.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { useRef, useState } from 'react'
import type { PropertyInputProps } from './custom-property-value-input.tsx'
import { OpenLinkButton } from './open-link-button.tsx'
import { useValuePlaceholder } from './use-value-placeholder.ts'
import { ValuePopover } from './value-popover.tsx'

/**
 * Gives values of other types a readable form, such as 4.5 as "4.5", so that the field can always
 * hold a string.
 */
const textOf = (value: unknown): string =>
  value === undefined || value === null ? '' : typeof value === 'string' ? value : JSON.stringify(value)

/** Edits a text, number or address on one line. */
export function TextishPropertyEditor({ property, value, onChange, emptyRow: _, ...place }: PropertyInputProps) {
  const failureText = useFailureText()
  const form = useRef<HTMLFormElement>(null)
  const saved = textOf(value)
  const [typed, setTyped] = useState({ text: saved, saved, open: place.open })
  /** What the server didn't accept. The popover, which closes at once, shows it again when it is opened. */
  const [refused, setRefused] = useState<{ text: string; reason: string }>()
  // Shows changes from elsewhere until the person has typed something.
  const isUntouched = typed.text === typed.saved
  // Adjusts the state during rendering, so the outdated text never appears. Copying `open` and
  // `saved` makes the condition false on the next pass, which prevents a loop. A refused text
  // takes precedence on opening; a refused clearing has an empty text and falls back to the saved
  // value.
  if (typed.open !== place.open || (typed.saved !== saved && isUntouched))
    setTyped({ text: (place.open && refused?.text) || saved, saved, open: place.open })

  const placeholder = useValuePlaceholder(property.type)
  const isNumber = property.type === 'number'
  const submit = async () => {
    const text = typed.text.trim()
    // Emptiness is checked before converting, because `Number('')` is 0 and clearing the field
    // would save a zero.
    const next = text === '' ? undefined : isNumber ? Number(text) : text
    if (Number.isNaN(next)) return
    setRefused(undefined)
    place.onOpenChange(false)
    // Nothing was saved and nothing was entered, so no request is needed.
    if (next === undefined && saved === '') return
    try {
      await onChange(next)
    } catch (error) {
      setRefused({ text, reason: failureText(error) })
    }
  }
  // `requestSubmit` fires the submit event, so leaving takes the same path as Enter. `submit()`
  // would skip the handler and reload the page.
  return (
    <ValuePopover {...place} onLeave={() => form.current?.requestSubmit()}>
      <form
        ref={form}
        className="flex items-center gap-1"
        onSubmit={(event) => {
          event.preventDefault()
          void submit()
        }}
      >
        <Input
          type={isNumber ? 'number' : 'text'}
          {...(isNumber && { step: 'any', inputMode: 'decimal' as const })}
          aria-label={property.name}
          aria-invalid={refused !== undefined}
          placeholder={placeholder}
          value={typed.text}
          onChange={({ currentTarget }) => setTyped({ ...typed, text: currentTarget.value })}
        />
        {property.type === 'url' && typeof value === 'string' && <OpenLinkButton address={value} />}
      </form>
      {refused && <FieldError className="px-1">{refused.reason}</FieldError>}
    </ValuePopover>
  )
}
