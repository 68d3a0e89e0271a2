import { cn } from '@quorvel/core/lib/cn.ts'

/** A drawn edge says "write here". Focus takes the edge's place. */
export const fieldEdge = cn(
  'rounded-input border border-input bg-surface text-foreground transition-colors',
  'not-data-disabled:hover:border-muted-foreground aria-invalid:border-destructive',
  'data-disabled:bg-surface-sunken data-disabled:opacity-50',
)
export const fieldFocus = 'focus-visible:outline-2 focus-visible:-outline-offset-1 focus-visible:outline-ring'
