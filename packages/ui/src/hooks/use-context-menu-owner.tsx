import { createContext, use, useCallback, useRef, type ReactNode } from 'react'
import { contextMenuOrigin } from '../lib/context-menu-origin.ts'

type Register = (element: Element) => () => void

const OwnerContext = createContext<Register | undefined>(undefined)

export const ContextMenuOwnerProvider = ({ register, children }: { register: Register; children?: ReactNode }) => (
  <OwnerContext value={register}>{children}</OwnerContext>
)

/** The event details of Base UI's `onOpenChange`. */
export interface OpenChangeDetails {
  reason: string
  event: Event
  cancel: () => void
}

/** Whether a popup would only close because the person uses a context menu that was opened inside it. */
export function fromOwnContextMenu(owned: Iterable<Element>, { reason, event }: OpenChangeDetails): boolean {
  if (reason !== 'outside-press' && reason !== 'focus-out') return false
  // For "focusout", the event's target is the element that loses the focus, but this check needs the one that receives
  // it.
  const subject =
    event instanceof FocusEvent ? (event.type === 'focusin' ? event.target : event.relatedTarget) : event.target
  const origin = contextMenuOrigin(subject)
  if (origin === subject || !(origin instanceof Element)) return false
  for (const element of owned) if (element.contains(origin)) return true
  return false
}

/** Keeps a popup open while the application's context menu is used inside it. */
export function useContextMenuOwner<Details extends OpenChangeDetails>(
  onOpenChange: ((open: boolean, details: Details) => void) | undefined,
) {
  const owned = useRef(new Set<Element>())
  const registerAbove = use(OwnerContext)
  const register = useCallback<Register>(
    (element) => {
      const elements = owned.current
      elements.add(element)
      const releaseAbove = registerAbove?.(element)
      return () => {
        elements.delete(element)
        releaseAbove?.()
      }
    },
    [registerAbove],
  )
  const change = (open: boolean, details: Details) => {
    if (!open && fromOwnContextMenu(owned.current, details)) details.cancel()
    else onOpenChange?.(open, details)
  }
  return { register, onOpenChange: change }
}

/** Attach the returned ref to a popup's outer element. All enclosing popups then count it as their own content. */
export function useContextMenuOwnerRef() {
  const register = use(OwnerContext)
  return useCallback((element: Element | null) => (element && register ? register(element) : undefined), [register])
}
