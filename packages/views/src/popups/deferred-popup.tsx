import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import type { TooltipContentProps } from '@quorvel/ui/components/tooltip.tsx'
import {
  cloneElement,
  useState,
  type ComponentProps,
  type KeyboardEvent,
  type ReactElement,
  type ReactNode,
  type SyntheticEvent,
} from 'react'

type ButtonProps = ComponentProps<'button'>

export interface DeferredPopupProps {
  trigger?: ReactNode
  triggerRender?: ReactElement
  /** Of the plain button that stands there without `triggerRender`. */
  triggerClassName?: string
  ariaHasPopup?: 'dialog' | 'menu'
  tooltip?: ReactNode
  tooltipSide?: TooltipContentProps['side']
  /** The real thing, with a trigger that looks the same. */
  children: (open: boolean, setOpen: (open: boolean) => void) => ReactNode
}

/**
 * For cards and rows, which carry popups by the hundred: until somebody uses it there is nothing but its button. Only the end of a
 * gesture changes that, so no element is replaced under the pointer.
 */
export function DeferredPopup({
  trigger,
  triggerRender,
  triggerClassName,
  ariaHasPopup = 'dialog',
  tooltip,
  tooltipSide,
  children,
}: DeferredPopupProps) {
  const [isMounted, setMounted] = useState(false)
  const [open, setOpen] = useState(false)
  if (isMounted) return children(open, setOpen)

  const mount = (event: SyntheticEvent) => {
    event.preventDefault()
    // No link around it follows, and the new popup doesn't take this press for one outside itself.
    event.stopPropagation()
    setMounted(true)
    setOpen(true)
  }
  const use = {
    'aria-haspopup': ariaHasPopup,
    onClick: mount,
    onKeyDown: (event: KeyboardEvent) => {
      if (event.key === 'Enter' || event.key === ' ') mount(event)
    },
  }
  const given = triggerRender as ReactElement<ButtonProps> | undefined
  const button = given ? (
    cloneElement(given, use, given.props.children ?? trigger)
  ) : (
    <button type="button" className={triggerClassName} {...use}>
      {trigger}
    </button>
  )
  return tooltip ? <DeferredTooltip trigger={button} content={tooltip} side={tooltipSide} /> : button
}
