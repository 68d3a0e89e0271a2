/** Names the editor or composer that an overlay belongs to; that surface counts a press inside the overlay as one inside itself. */
export const OVERLAY_OWNER = 'data-editor-overlay-owner'

const origins = new WeakMap<Element, Element>()

/** Attach to a context menu's popup: remembers the element that the menu was opened for, and joins the popup to that element's owner. */
export function contextMenuOriginRef(origin: Element | null | undefined) {
  return (popup: Element | null): (() => void) | undefined => {
    if (!popup || !origin) return undefined
    origins.set(popup, origin)
    const owner = origin.closest(`[${OVERLAY_OWNER}]`)?.getAttribute(OVERLAY_OWNER)
    if (owner) popup.setAttribute(OVERLAY_OWNER, owner)
    return () => {
      origins.delete(popup)
      if (owner) popup.removeAttribute(OVERLAY_OWNER)
    }
  }
}

/** The element that a context menu was opened on when `target` lies inside one, else `target`. */
export function contextMenuOrigin<Target extends EventTarget | null | undefined>(target: Target): Target | Element {
  if (!(target instanceof Node)) return target
  for (let node: Node | null = target; node; node = node.parentNode) {
    const origin = node instanceof Element && origins.get(node)
    if (origin) return origin
  }
  return target
}
