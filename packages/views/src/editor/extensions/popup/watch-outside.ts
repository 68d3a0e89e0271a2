import { contextMenuOrigin } from '@quorvel/ui/lib/context-menu-origin.ts'

/** Calls back when the person turns to anything but the text and its menu. Answers with the way to stop. */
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
