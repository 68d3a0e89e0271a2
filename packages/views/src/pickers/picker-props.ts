import type { PopoverContentProps } from '@quorvel/ui/components/popover.tsx'
import { isValidElement, type ReactElement, type ReactNode } from 'react'

/** Every picker hands over the change and writes nothing itself. */
export interface PickerProps<Patch> {
  onUpdate: (patch: Patch) => void
  /** What stands in the button. */
  trigger?: ReactNode
  /** The button itself. */
  triggerRender?: ReactElement
  /** Shown when the button is pointed at. */
  tooltip?: ReactNode
  open?: boolean
  onOpenChange?: (open: boolean) => void
  align?: 'start' | 'center' | 'end'
  side?: PopoverContentProps['side']
}

/** Whether the caller has said what the button shows. Else the picker itself must be there to say it. */
export const hasTriggerContent = ({ trigger, triggerRender }: Pick<PickerProps<never>, 'trigger' | 'triggerRender'>) =>
  (trigger ?? childrenOf(triggerRender)) !== undefined

const childrenOf = (element: ReactElement | undefined): ReactNode =>
  isValidElement<{ children?: ReactNode }>(element) ? (element.props.children ?? undefined) : undefined
