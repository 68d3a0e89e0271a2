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
  /** Classes of the default button, used without `triggerRender`. */
  triggerClassName?: string
  ariaHasPopup?: 'dialog' | 'menu'
  tooltip?: ReactNode
  tooltipSide?: TooltipContentProps['side']
  /** The actual popup. Its trigger must look the same. */
  children: (open: boolean, setOpen: (open: boolean) => void) => ReactNode
}

/**
 * Mounts a popup on first use and renders only its button until then, for cards and rows with hundreds of popups. The swap happens at the
 * end of a gesture, so that no element is replaced under the pointer.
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
    // Keeps a surrounding link from opening, and the new popup from treating this press as an outside press.
    event.stopPropagation()
    // When a focused button is removed from a dialog, the dialog takes the focus, here from the new popup.
    if (event.currentTarget instanceof HTMLElement) event.currentTarget.blur()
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
