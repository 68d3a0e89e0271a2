/*
 * Styles a form label that dims itself when its field is disabled.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import type { ComponentProps } from 'react'

export function Label({ className, ...props }: ComponentProps<'label'>) {
  // The disabled field may be an ancestor, an earlier sibling or a descendant. Directly nested
  // disabled elements return to full opacity, so they don't fade twice.
  return (
    // oxlint-disable-next-line jsx-a11y/label-has-associated-control -- the caller names the control
    <label
      data-slot="label"
      className={cn(
        'flex items-center gap-2 text-label',
        'in-data-[disabled=true]:pointer-events-none in-data-[disabled=true]:opacity-50',
        'peer-disabled:opacity-50 peer-data-disabled:opacity-50',
        'has-data-disabled:opacity-50 [&>[data-disabled]]:opacity-100',
        className,
      )}
      {...props}
    />
  )
}
