import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { FieldError } from '@quorvel/ui/components/field.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { X } from 'lucide-react'
import { useId, useRef, useState } from 'react'
import type { PropertyInputProps } from './custom-property-value-input.tsx'
import { OpenLinkButton } from './open-link-button.tsx'
import { listOf } from './property-types.ts'
import { useValuePlaceholder } from './use-value-placeholder.ts'
import { ValuePopover } from './value-popover.tsx'

const isWebAddress = (text: string) => /^https?:\/\//i.test(text)

/**
 * Edits a custom property that has several texts or web addresses. Enter saves the typed entry. If the server rejects it,
 * the entry returns to the text field, where the user can correct it.
 */
export function ListPropertyEditor({
  property,
  value,
  onChange,
  emptyRow: _,
  partly: __,
  ...place
}: PropertyInputProps) {
  const { t } = useT('issues')
  const failureText = useFailureText()
  const errorId = useId()
  const input = useRef<HTMLInputElement>(null)
  const [text, setText] = useState('')
  const [error, setError] = useState<string | null>(null)
  /** The entries that are being sent to the server. Shown instead of `value`, which doesn't include the new entry yet. */
  const [saving, setSaving] = useState<readonly string[]>()
  const isSaving = saving !== undefined
  const latest = useLatest({ text, saving })
  const placeholder = useValuePlaceholder(property.type)
  const isUrl = property.type === 'multi_url'
  const entries = saving ?? listOf(value).filter((entry) => typeof entry === 'string')

  const save = async (next: readonly string[], added = '') => {
    setSaving(next)
    setError(null)
    try {
      await onChange(next.length > 0 ? next : undefined)
    } catch (failure) {
      // The next request has sent the same entry again.
      if (latest.current.saving !== next) return
      setError(failureText(failure))
      if (added) {
        // The user is already typing the next entry. This one stays in the list, and is sent again with that one.
        if (latest.current.text !== '') return
        setText(added)
      }
    }
    setSaving((now) => (now === next ? undefined : now))
  }
  const add = () => {
    const entry = text.trim()
    if (entry === '') return
    if (isUrl && !isWebAddress(entry)) {
      setError(t(($) => $.pickers.custom_property.url_scheme_required))
      return
    }
    setText('')
    if (entries.includes(entry)) setError(null)
    else void save([...entries, entry], entry)
  }
  return (
    <ValuePopover
      {...place}
      initialFocus={input}
      onLeave={add}
      onOpenChange={(open) => {
        if (open) setError(null)
        place.onOpenChange(open)
      }}
    >
      {entries.length > 0 && (
        <ul className="max-h-48 overflow-y-auto overscroll-contain">
          {entries.map((entry) => (
            <li key={entry} className="flex h-8 items-center gap-0.5 pl-2 text-label font-normal">
              <span className="min-w-0 flex-1 truncate" title={entry}>
                {entry}
              </span>
              {isUrl && <OpenLinkButton address={entry} />}
              <IconButton
                size="icon-xs"
                label={t(($) => $.pickers.custom_property.remove_item, { value: entry })}
                disabled={isSaving}
                onClick={() => void save(entries.filter((other) => other !== entry))}
              >
                <X />
              </IconButton>
            </li>
          ))}
        </ul>
      )}
      <form
        aria-busy={isSaving}
        onSubmit={(event) => {
          event.preventDefault()
          add()
        }}
      >
        <Input
          ref={input}
          aria-label={property.name}
          aria-invalid={error !== null}
          aria-describedby={error === null ? undefined : errorId}
          placeholder={placeholder}
          value={text}
          onChange={({ currentTarget }) => {
            setText(currentTarget.value)
            setError(null)
          }}
        />
      </form>
      {error !== null && (
        <FieldError id={errorId} className="px-1">
          {error}
        </FieldError>
      )}
    </ValuePopover>
  )
}
