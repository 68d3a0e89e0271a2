import { useMemo, useState, type MouseEvent, type ReactNode } from 'react'
import { CollectionRowContext } from '../../../layout/collection-list/row-context.ts'
import { shouldOpenRowMenu, useRowMenu } from '../../../popups/point-menu.ts'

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
