import type { ReactElement, ReactNode } from 'react'

/** Every picker hands over the change and writes nothing itself. */
export interface PickerProps<Patch> {
  onUpdate: (patch: Patch) => void
  /** What stands in the button. */
  trigger?: ReactNode
  /** The button itself. */
  triggerRender?: ReactElement
  open?: boolean
  onOpenChange?: (open: boolean) => void
  align?: 'start' | 'center' | 'end'
}
