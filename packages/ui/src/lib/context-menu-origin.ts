/** Marks an overlay with the id of its editor or composer, which then treats clicks in the overlay as its own. */
export const OVERLAY_OWNER = 'data-editor-overlay-owner'

const origins = new WeakMap<Element, Element>()

/**
 * Returns a ref for a context menu's popup. It stores the element on which the menu was opened, and marks the popup
 * with that element's overlay owner.
 */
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

/**
 * If `target` is inside a context menu, returns the element on which that menu was opened. Otherwise returns `target`.
 */
export function contextMenuOrigin<Target extends EventTarget | null | undefined>(target: Target): Target | Element {
  if (!(target instanceof Node)) return target
  for (let node: Node | null = target; node; node = node.parentNode) {
    const origin = node instanceof Element && origins.get(node)
    if (origin) return origin
  }
  return target
}
