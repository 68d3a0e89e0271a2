import { useMergedDraft } from '@quorvel/core/drafts/use-merged-draft.ts'
import { MAX_CONCURRENT_TASKS, parseRuntimeConcurrencyDraft } from '@quorvel/core/runtimes/runtime-access.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { Input } from '@quorvel/ui/components/input.tsx'

interface ConcurrencyFieldProps {
  label: string
  /** Shown below the field. */
  hint: string
  /** The saved limit. Null means no limit. */
  value: number | null
  /** What an empty field says. Without it, a limit is required. */
  noLimitLabel?: string
  disabled?: boolean
  /** Must reject if the request fails. The caller shows the error. */
  onSave: (limit: number | null) => Promise<unknown>
}

const textOf = (limit: number | null) => (limit === null ? '' : String(limit))

/**
 * The field for how many runs may be executed at the same time. Saves on blur and on Enter. An invalid or refused
 * number is replaced by the saved one.
 */
export function ConcurrencyField({ label, hint, value, noLimitLabel, disabled, onSave }: ConcurrencyFieldProps) {
  const { draft, isEdited, isSaving, edit, save } = useMergedDraft(textOf(value))

  async function commit(field: HTMLInputElement) {
    if (isSaving) return
    // A number input reports invalid text as an empty value. Don't treat that as removing the limit.
    const limit = field.validity.badInput ? undefined : parseRuntimeConcurrencyDraft(field.value)
    const isValid = limit !== undefined && (limit !== null || noLimitLabel !== undefined)
    if (isValid && !isEdited) return
    // The browser keeps showing invalid text until the value changes.
    if (!isValid) field.value = ''
    if (!isValid || limit === value) {
      edit(() => textOf(value))
      return
    }
    await save(() => onSave(limit)).catch(() => edit(() => textOf(value)))
  }

  return (
    <div className="flex flex-col gap-1">
      <Input
        type="number"
        inputMode="numeric"
        min={1}
        max={MAX_CONCURRENT_TASKS}
        value={draft}
        placeholder={noLimitLabel}
        disabled={disabled}
        readOnly={isSaving}
        aria-label={label}
        className="tabular-nums"
        onValueChange={(next) => edit(() => next)}
        onBlur={(event) => void commit(event.currentTarget)}
        onKeyDown={(event) => {
          if (event.key !== 'Enter' || isImeComposing(event.nativeEvent)) return
          event.preventDefault()
          void commit(event.currentTarget)
        }}
      />
      <p className="text-caption text-pretty text-muted-foreground">{hint}</p>
    </div>
  )
}
