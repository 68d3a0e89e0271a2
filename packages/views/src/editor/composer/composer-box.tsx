import { cn } from '@quorvel/core/lib/cn.ts'
import { fieldFocusWithin } from '@quorvel/ui/lib/field-styles.ts'
import { TextFrame, type TextFrameProps } from './text-frame.tsx'

export const composerBox = `relative flex flex-col gap-2.5 rounded-card bg-surface pt-3 pr-3 pb-2 pl-3.5 inset-ring inset-ring-input forced-colors:border ${fieldFocusWithin}`

/** The frame of a comment or message that is being written. */
export const ComposerBox = ({ className, ...props }: TextFrameProps) => (
  <TextFrame className={cn(composerBox, className)} {...props} />
)
