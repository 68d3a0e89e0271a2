import { useCallback, useMemo, useState, type MouseEvent } from 'react'

/** State of a row menu that opens from its button or at the pointer. */
export interface RowMenuState {
  open: boolean
  /** The position of the right-click, or `undefined` if the menu was opened by its button. */
  point?: { x: number; y: number }
}

export const CLOSED_ROW_MENU: RowMenuState = { open: false }

/** A popup anchor at a screen position. */
export function usePointAnchor(point: RowMenuState['point']) {
  return useMemo(() => point && { getBoundingClientRect: () => new DOMRect(point.x, point.y, 0, 0) }, [point])
}

/** The next state after the menu's `onOpenChange`, or `undefined` to keep the current one. */
export function nextRowMenuState(menu: RowMenuState, open: boolean, reason: string): RowMenuState | undefined {
  // The menu library takes a menu that wasn't opened by its button for a hover menu, and would close it when the pointer leaves.
  if (!open && reason === 'trigger-hover' && menu.point) return undefined
  // Keep the position after closing, so that the menu doesn't move while it fades out.
  return open ? { open: true } : { open: false, point: menu.point }
}

/** Whether a right-click is meant for text: in a field or on a selection. */
export function yieldsToTextMenu(target: EventTarget | null): boolean {
  if (!(target instanceof Element)) return false
  if (target.closest('input, textarea, [contenteditable=true], [contenteditable=""]')) return true
  const selection = document.getSelection()
  // A double-click beside the text selects only a line break, for which no text menu would open.
  if (!selection?.toString().trim()) return false
  return Array.from({ length: selection.rangeCount }, (_, index) => selection.getRangeAt(index)).some((range) =>
    range.intersectsNode(target),
  )
}

const contentWithMenu = 'a[href], img, video, pre, table, [data-context-menu-content]'

/** Whether a right-click should open the menu of the row that handles the event. */
export function shouldOpenRowMenu(
  { defaultPrevented, target, currentTarget }: Pick<MouseEvent, 'defaultPrevented' | 'target' | 'currentTarget'>,
  { deferToContent = false }: { deferToContent?: boolean } = {},
): boolean {
  // React events of the row's popups bubble through the row although they render in a portal.
  if (defaultPrevented || !(target instanceof Element) || !currentTarget.contains(target)) return false
  return !(deferToContent && (target.closest(contentWithMenu) || yieldsToTextMenu(target)))
}

/**
 * For rows outside a `CollectionList`. Ask `shouldOpenRowMenu` before `openAtPointer`, and give `menu` and `setMenu` to the row's
 * `CollectionRowMenu` through `CollectionRowContext`.
 */
export function useRowMenu() {
  const [menu, setMenu] = useState(CLOSED_ROW_MENU)
  const anchor = usePointAnchor(menu.point)
  const openAtPointer = useCallback((event: Pick<MouseEvent, 'preventDefault' | 'clientX' | 'clientY'>) => {
    event.preventDefault()
    setMenu({ open: true, point: { x: event.clientX, y: event.clientY } })
  }, [])
  const onOpenChange = useCallback(
    (open: boolean, { reason }: { reason: string }) =>
      setMenu((current) => nextRowMenuState(current, open, reason) ?? current),
    [],
  )
  return { menu, setMenu, anchor, openAtPointer, onOpenChange }
}
