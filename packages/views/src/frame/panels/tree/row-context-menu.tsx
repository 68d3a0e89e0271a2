import { useMemo, useState, type MouseEvent, type ReactNode } from 'react'
import { type CollectionRow, CollectionRowContext } from '../../../layout/collection-list/row-context.ts'
import { shouldOpenRowMenu, useRowMenu } from '../../../popups/point-menu.ts'
import { useFirstHover } from '../../../popups/use-first-hover.ts'

/** For rows whose menu only opens on a right-click. The menu is mounted on first use and then stays mounted. */
export function useRowContextMenu() {
  const { menu, setMenu, openAtPointer } = useRowMenu()
  const [isUsed, setUsed] = useState(false)
  const context = useMemo(() => ({ menu, setMenu }), [menu, setMenu])
  return {
    rowProps: {
      'data-popup-open': menu.open ? '' : undefined,
      onContextMenu: (event: MouseEvent) => {
        if (!shouldOpenRowMenu(event)) return
        setUsed(true)
        openAtPointer(event)
      },
    },
    render: (content: ReactNode) => isUsed && <CollectionRowContext value={context}>{content}</CollectionRowContext>,
  }
}

/**
 * For rows whose menu also has a button. Until the row is hovered or the button has the focus, only the button is
 * mounted, because each navigation renders the rows again. `context` is the value for `CollectionRowContext`.
 */
export function useRowButtonMenu() {
  const { menu, setMenu, openAtPointer } = useRowMenu()
  const { isAwake, wake, hoverProps } = useFirstHover()
  const context = useMemo<CollectionRow>(
    () => ({ menu, setMenu, ...(!isAwake && { wake }) }),
    [menu, setMenu, isAwake, wake],
  )
  const isOpen = menu.open ? '' : undefined
  return {
    context,
    rowProps: {
      'data-menu-row': '',
      'data-menu-open': isOpen,
      'data-popup-open': isOpen,
      ...hoverProps,
      onContextMenu: (event: MouseEvent) => {
        if (shouldOpenRowMenu(event)) openAtPointer(event)
      },
    },
  }
}
