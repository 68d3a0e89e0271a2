/*
 * Holds the typed limit as text and passes it on only when the user presses Enter or leaves the
 * field, and only if it is a new whole number in the range.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { Input } from '@quorvel/ui/components/input.tsx'
import { useState } from 'react'

/**
 * Both ends are allowed. The input's attributes, the check in `commit` and the text below the
 * field all use these limits.
 */
const [MIN, MAX] = [1, 50]

interface ConcurrencyFieldProps {
  value: number
  canEdit: boolean
  onSave: (limit: number) => void
}

/** The field for the maximum number of simultaneous runs. An invalid number is replaced by the saved one on blur. */
export function ConcurrencyField({ value, canEdit, onSave }: ConcurrencyFieldProps) {
  const { t } = useT('agents')
  const [draft, setDraft] = useState(String(value))
  const [followed, setFollowed] = useState(value)
  // Adopts a newly saved value during rendering, which replaces any draft. `followed` must be
  // updated here too, or the condition would stay true and React would render without end.
  if (followed !== value) {
    setFollowed(value)
    setDraft(String(value))
  }
  const commit = () => {
    const next = Number(draft)
    // An empty field becomes 0 and is reset, as are 2.5 and 51.
    if (!Number.isInteger(next) || next < MIN || next > MAX) setDraft(String(value))
    else if (next !== value) onSave(next)
  }
  return (
    <div className="flex flex-col gap-1">
      <Input
        type="number"
        inputMode="numeric"
        min={MIN}
        max={MAX}
        value={draft}
        disabled={!canEdit}
        aria-label={t(($) => $.inspector.prop_concurrency)}
        className="tabular-nums"
        onValueChange={setDraft}
        onBlur={commit}
        onKeyDown={(event) => {
          // Enter during IME composition confirms the composed characters, so it must not save.
          if (event.key !== 'Enter' || isImeComposing(event.nativeEvent)) return
          event.preventDefault()
          commit()
        }}
      />
      <p className="text-caption text-muted-foreground">
        {t(($) => $.pickers.concurrency_range, { min: MIN, max: MAX })}
      </p>
    </div>
  )
}
