import type { PopoverContentProps } from '@quorvel/ui/components/popover.tsx'
import { isValidElement, type ReactElement, type ReactNode } from 'react'

/** Props shared by all pickers. A picker reports the change and never saves it itself. */
export interface PickerProps<Patch> {
  onUpdate: (patch: Patch) => void
  /** The button's content. */
  trigger?: ReactNode
  /** Replaces the button. */
  triggerRender?: ReactElement
  /** The button's tooltip. */
  tooltip?: ReactNode
  open?: boolean
  onOpenChange?: (open: boolean) => void
  align?: 'start' | 'center' | 'end'
  side?: PopoverContentProps['side']
}

/** Whether the caller provides the button's content. Otherwise the picker must be mounted to render it. */
export const hasTriggerContent = ({ trigger, triggerRender }: Pick<PickerProps<never>, 'trigger' | 'triggerRender'>) =>
  (trigger ?? childrenOf(triggerRender)) !== undefined

const childrenOf = (element: ReactElement | undefined): ReactNode =>
  isValidElement<{ children?: ReactNode }>(element) ? (element.props.children ?? undefined) : undefined
