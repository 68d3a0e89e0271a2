import { cn } from '@quorvel/core/lib/cn.ts'
import { fieldFocusWithin } from '@quorvel/ui/lib/field-styles.ts'
import type { ComponentProps } from 'react'
import { focusFromFrame } from '../../../editor/composer/focus-from-frame.ts'

export const composerBox = `relative flex flex-col gap-2.5 rounded-card bg-surface pt-3 pr-3 pb-2 pl-3.5 inset-ring inset-ring-input ${fieldFocusWithin}`

interface ComposerBoxProps extends ComponentProps<'div'> {
  focusText: () => void
}

/** The frame of a composer. A press anywhere in it, except on a control, goes to the text. */
export const ComposerBox = ({ focusText, className, ...props }: ComposerBoxProps) => (
  <div
    role="presentation"
    onMouseDown={(event) => focusFromFrame(event, focusText)}
    className={cn(composerBox, 'cursor-text', className)}
    {...props}
  />
)
