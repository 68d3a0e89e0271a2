import { useCallback, useMemo, useState, type MouseEvent } from 'react'

/** The menu of a row, which opens from its button and at the pointer. */
export interface RowMenuState {
  open: boolean
  /** Where it was asked for by a right-click. None: it stands at its button. */
  point?: { x: number; y: number }
}

export const CLOSED_ROW_MENU: RowMenuState = { open: false }

/** A place on the screen as a popup's anchor. */
export function usePointAnchor(point: RowMenuState['point']) {
  return useMemo(() => point && { getBoundingClientRect: () => new DOMRect(point.x, point.y, 0, 0) }, [point])
}

/** What follows from the menu's own wish to open or close; nothing: it stays as it is. */
export function nextRowMenuState(menu: RowMenuState, open: boolean, reason: string): RowMenuState | undefined {
  // A menu that no press on its button opened passes for one opened by hovering, and would close when the pointer leaves that button.
  if (!open && reason === 'trigger-hover' && menu.point) return undefined
  // A closing menu keeps its place while it fades.
  return open ? { open: true } : { open: false, point: menu.point }
}

/** Whether a right-click there is about text: in a field, or on what is selected. */
export function yieldsToTextMenu(target: EventTarget | null): boolean {
  if (!(target instanceof Element)) return false
  if (target.closest('input, textarea, [contenteditable=true], [contenteditable=""]')) return true
  const selection = document.getSelection()
  if (!selection || selection.isCollapsed) return false
  return Array.from({ length: selection.rangeCount }, (_, index) => selection.getRangeAt(index)).some((range) =>
    range.intersectsNode(target),
  )
}

const contentWithMenu = 'a[href], img, video, pre, table, [data-context-menu-content]'

/** Whether a right-click opens the menu of the row whose handler runs. */
export function shouldOpenRowMenu(
  { defaultPrevented, target, currentTarget }: Pick<MouseEvent, 'defaultPrevented' | 'target' | 'currentTarget'>,
  { deferToContent = false }: { deferToContent?: boolean } = {},
): boolean {
  // Popups of the row are drawn elsewhere, but their events still come through the row.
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
