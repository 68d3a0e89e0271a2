import { cn } from '@quorvel/core/lib/cn.ts'
import type { ComponentProps } from 'react'
import { focusFromFrame } from './focus-from-frame.ts'

export interface TextFrameProps extends ComponentProps<'div'> {
  focusText: () => void
}

/** The frame around an editor. A press anywhere in it, except on a control, goes to the text. */
export const TextFrame = ({ focusText, className, ...props }: TextFrameProps) => (
  <div
    role="presentation"
    onMouseDown={(event) => focusFromFrame(event, focusText)}
    className={cn('relative flex cursor-text flex-col', className)}
    {...props}
  />
)
