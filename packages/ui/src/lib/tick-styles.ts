import { cn } from '@quorvel/core/lib/cn.ts'

/** The box of a checkbox and the circle of a radio button. */
export const tick = cn(
  'grid size-4 flex-none place-items-center border border-input bg-surface text-primary-foreground transition-colors',
  'not-data-disabled:hover:border-foreground aria-invalid:border-destructive data-disabled:opacity-45',
  'data-checked:border-primary data-checked:bg-primary data-indeterminate:border-primary data-indeterminate:bg-primary',
)
