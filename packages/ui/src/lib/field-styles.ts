import { cn } from '@quorvel/core/lib/cn.ts'

/** The border of editable fields. The focus outline covers it. */
export const fieldEdge = cn(
  'rounded-input border border-input bg-surface text-foreground transition-colors',
  'not-data-disabled:hover:border-muted-foreground aria-invalid:border-destructive',
  'data-disabled:bg-surface-sunken data-disabled:opacity-50',
)
export const fieldFocus = 'focus-visible:outline-2 focus-visible:-outline-offset-1 focus-visible:outline-ring'

/** For the box around a rich text. */
export const fieldFocusWithin = 'focus-within:outline-2 focus-within:-outline-offset-1 focus-within:outline-ring'

/**
 * For a text field that the person may not change. If it were disabled while they are typing, for example because a
 * colleague takes the right away, it would lose the focus and the next letters would run shortcuts.
 */
export const lockedField = (isLocked: boolean) => ({ readOnly: isLocked, 'data-disabled': isLocked || undefined })
