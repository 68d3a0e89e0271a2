import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { keepKeysFromRow } from '@quorvel/ui/lib/event-handlers.ts'
import { focusOnMount } from '@quorvel/ui/lib/focus-on-mount.ts'
import { useEffect, useRef, useState, type SyntheticEvent } from 'react'

const MAX_LENGTH = 80

interface ViewNameInputProps {
  initial: string
  /** Not called for a blank name. */
  onCommit: (name: string) => void
  /** `submitted` is true after Enter. */
  onDone: (submitted: boolean) => void
  className?: string
}

/**
 * Text field to rename a view in place. Stops its key and click events, so that the surrounding row or list doesn't
 * handle them.
 */
export function ViewNameInput({ initial, onCommit, onDone, className }: ViewNameInputProps) {
  const { t } = useT('issues')
  const field = useRef<HTMLInputElement>(null)
  // If nothing was typed, a colleague's rename in the meantime must not be undone.
  const [first] = useState(initial)
  const isFinished = useRef(false)
  useEffect(() => focusOnMount(field.current), [])
  const finish = (commits: boolean, submitted: boolean) => {
    // Removing the focused field also blurs it.
    if (isFinished.current) return
    isFinished.current = true
    const name = field.current?.value ?? ''
    if (commits && name.trim() && name !== first) onCommit(name)
    onDone(submitted)
  }
  const stop = (event: SyntheticEvent) => event.stopPropagation()
  return (
    <input
      ref={field}
      type="text"
      defaultValue={first}
      maxLength={MAX_LENGTH}
      aria-label={t(($) => $.views.rename)}
      spellCheck={false}
      className={cn(
        'h-7 min-w-0 flex-1 rounded-sm border border-input bg-background px-1.5 text-label font-normal outline-none focus:border-ring',
        className,
      )}
      onBlur={() => finish(true, false)}
      onKeyDown={(event) => {
        keepKeysFromRow(event)
        // During input method composition, these keys select or dismiss a candidate.
        if (isImeComposing(event.nativeEvent)) return
        if (event.key === 'Enter') finish(true, true)
        if (event.key === 'Escape') finish(false, false)
      }}
      onPointerDown={stop}
      onMouseDown={stop}
      onClick={stop}
    />
  )
}
