import type { EditorView } from '@tiptap/pm/view'

/** The distance in pixels between the current line and the edge of the visible area. */
export const SCROLL_MARGIN = 24

/**
 * Scrolls the current line out from under a box that sticks to the end of the page, such as the comment box below a
 * description. ProseMirror only looks at the edges of the scroll container.
 */
export function uncoverCaret(view: EditorView): false {
  const scroller = view.dom.closest('[data-tab-scroll-root]')
  const cover = scroller?.querySelector('[data-covers-text]')
  if (!scroller || !cover || cover.contains(view.dom)) return false
  const line = view.coordsAtPos(view.state.selection.head)
  scroller.scrollTop += Math.max(0, line.bottom + SCROLL_MARGIN - cover.getBoundingClientRect().top)
  return false
}
