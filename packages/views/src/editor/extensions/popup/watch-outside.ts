import { contextMenuOrigin } from '@quorvel/ui/lib/context-menu-origin.ts'

/** Calls back when the user clicks or focuses anything except the text and its menu. Returns a function that stops watching. */
export function watchOutside(text: HTMLElement, panel: HTMLElement, onOutside: () => void): () => void {
  const stop = new AbortController()
  const { signal } = stop
  const page = text.ownerDocument
  const check = ({ target }: Event) => {
    const origin = contextMenuOrigin(target)
    if (!(origin instanceof Node) || !(text.contains(origin) || panel.contains(origin))) onOutside()
  }
  page.addEventListener('pointerdown', check, { capture: true, signal })
  page.addEventListener('focusin', check, { capture: true, signal })
  page.defaultView?.addEventListener('blur', onOutside, { signal })
  return () => stop.abort()
}
