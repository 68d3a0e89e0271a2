import { cn } from '@quorvel/core/lib/cn.ts'

/** The full-width button of a picker in a form. */
export const formTriggerClass = cn(
  'flex min-h-(--button-height) w-full cursor-pointer items-center gap-2 rounded-md border border-input px-2.5 py-1.5',
  'text-left text-body hover:bg-accent/60 focus-visible:outline-2 focus-visible:outline-offset-2 focus-visible:outline-ring',
)
