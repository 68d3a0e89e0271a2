import { useT } from '@quorvel/core/lib/use-t.ts'
import type { InboxItem } from '@quorvel/core/types/inbox.ts'
import { useMediaQuery } from '@quorvel/ui/hooks/use-media-query.ts'
import { createContext, use, useCallback, useMemo, useRef, useState, type MouseEvent, type ReactNode } from 'react'
import { RowActionsMenu, RowActionsPointMenu } from '../../context-menu/row-actions-menu.tsx'
import { CLOSED_ROW_MENU } from '../../popups/point-menu.ts'
import { type InboxItemActionHandlers, type InboxMenuView, useInboxItemActions } from './use-inbox-item-actions.ts'

interface InboxContextMenuValue {
  open: (item: InboxItem, event: MouseEvent<HTMLElement>) => void
  actions: InboxItemActionHandlers
}

const InboxContextMenuContext = createContext<InboxContextMenuValue | null>(null)

/** Returns a function that opens the list's context menu for a row. Undefined if the list has no context menu. */
export const useInboxContextMenu = (): InboxContextMenuValue['open'] | undefined => use(InboxContextMenuContext)?.open

interface InboxContextMenuProviderProps {
  view: InboxMenuView
  /** Must be a stable object, because a new one re-renders all rows. */
  actions: InboxItemActionHandlers
  children: ReactNode
}

/** Provides a single context menu for all rows of a list. */
export function InboxContextMenuProvider({ view, actions, children }: InboxContextMenuProviderProps) {
  const [item, setItem] = useState<InboxItem | null>(null)
  const [menu, setMenu] = useState(CLOSED_ROW_MENU)
  const row = useRef<HTMLElement>(null)
  const mark = useCallback((next: HTMLElement | null) => {
    row.current?.removeAttribute('data-popup-open')
    next?.setAttribute('data-popup-open', '')
    row.current = next
  }, [])
  const open = useCallback(
    (opened: InboxItem, event: MouseEvent<HTMLElement>) => {
      event.preventDefault()
      mark(event.currentTarget)
      setItem(opened)
      setMenu({ open: true, point: { x: event.clientX, y: event.clientY } })
    },
    [mark],
  )
  const value = useMemo(() => ({ open, actions }), [open, actions])
  const groups = useInboxItemActions(item, view, actions)
  return (
    <InboxContextMenuContext value={value}>
      {children}
      {item && (
        <RowActionsPointMenu
          menu={menu}
          groups={groups}
          onOpenChange={(isOpen) => {
            if (!isOpen) mark(null)
            // Keeps the position, so that the menu doesn't jump while it fades out.
            setMenu(({ point }) => ({ open: isOpen, ...(point && { point }) }))
          }}
        />
      )}
    </InboxContextMenuContext>
  )
}

interface InboxRowMenuProps {
  item: InboxItem
  view: InboxMenuView
}

/** The row's actions in a menu with a button, for touch screens, where the pointer can't hover. */
export const InboxRowMenu = (props: InboxRowMenuProps) => useMediaQuery('(hover: none)') && <RowMenu {...props} />

function RowMenu({ item, view }: InboxRowMenuProps) {
  const { t } = useT('inbox')
  const groups = useInboxItemActions(item, view, use(InboxContextMenuContext)?.actions)
  return <RowActionsMenu label={t(($) => $.detail.more_actions)} groups={groups} />
}
