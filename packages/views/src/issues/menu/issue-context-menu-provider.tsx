import type { Issue } from '@quorvel/core/types/issue.ts'
import { cloneElement, useState, type DOMAttributes, type MouseEvent, type ReactElement, type ReactNode } from 'react'
import { createStore, useStore } from 'zustand'
import { findContextMenuScope, type ScopeSubmenu } from '../../context-menu/context-menu-scopes.ts'
import {
  OpenIssueContextMenuContext,
  RegisterIssueBatchMenuContext,
  useOpenIssueContextMenu,
  type IssueBatchMenu,
} from '../../context-menu/issue-context-menu.ts'
import { useFocusedIssue } from '../../search/use-focused-issue.tsx'
import { IssueContextMenuSingleton, type IssueContextMenuVariant } from './issue-context-menu-singleton.tsx'

interface MenuState {
  /** The issue that was right-clicked last. It stays while the menu fades out. */
  active: { issue: Issue; position: { x: number; y: number }; submenu: ScopeSubmenu | null } | null
  open: boolean
}

function createIssueContextMenu() {
  const store = createStore<MenuState>(() => ({ active: null, open: false }))
  const batchMenus: IssueBatchMenu[] = []
  let marked: Element | undefined

  /** Rows style themselves by this attribute while their menu is open. */
  const mark = (element?: Element) => {
    marked?.removeAttribute('data-popup-open')
    element?.setAttribute('data-popup-open', '')
    marked = element
  }
  const close = () => {
    mark()
    store.setState({ open: false })
  }
  return {
    store,
    close,
    openMenu: (issue: Issue, event: MouseEvent) => {
      event.preventDefault()
      const position = { x: event.clientX, y: event.clientY }
      const batchMenu = batchMenus.at(-1)
      if (batchMenu?.covers(issue.id)) {
        close()
        batchMenu.openAt(position)
        return
      }
      mark(event.currentTarget)
      // A right-click beside the row's links focuses nothing. Once the menu has closed, the focus returns to this link, so that
      // shortcuts act on the issue.
      if (document.activeElement === document.body)
        event.currentTarget.querySelector('a')?.focus({ preventScroll: true })
      const { submenu } = findContextMenuScope(event.currentTarget.parentElement)
      store.setState({ active: { issue, position, submenu }, open: true })
    },
    registerBatchMenu: (menu: IssueBatchMenu) => {
      batchMenus.push(menu)
      return () => void batchMenus.splice(batchMenus.indexOf(menu), 1)
    },
  }
}

type IssueContextMenu = ReturnType<typeof createIssueContextMenu>

interface IssueContextMenuProviderProps {
  children: ReactNode
  variant?: IssueContextMenuVariant
}

/**
 * Holds one context menu for all issues inside it. The function that opens the menu never changes, and the menu's state lives outside of
 * this component, so that a right-click rerenders no row.
 */
export function IssueContextMenuProvider({ children, variant = 'full' }: IssueContextMenuProviderProps) {
  const [menu] = useState(createIssueContextMenu)
  return (
    <OpenIssueContextMenuContext value={menu.openMenu}>
      <RegisterIssueBatchMenuContext value={menu.registerBatchMenu}>{children}</RegisterIssueBatchMenuContext>
      <ActiveMenu menu={menu} variant={variant} />
    </OpenIssueContextMenuContext>
  )
}

function ActiveMenu({ menu, variant }: { menu: IssueContextMenu; variant: IssueContextMenuVariant }) {
  const { active, open } = useStore(menu.store)
  if (!active) return null
  return (
    <IssueContextMenuSingleton
      {...active}
      variant={variant}
      open={open}
      onOpenChange={(isOpen) => !isOpen && menu.close()}
    />
  )
}

interface IssueActionsContextMenuProps {
  issue: Issue
  /** The element of a row or card. */
  children: ReactElement<DOMAttributes<Element> & { className?: string }>
}

/** Lets a right-click on a row or card open the surrounding provider's menu. */
export function IssueActionsContextMenu({ issue, children }: IssueActionsContextMenuProps) {
  const openMenu = useOpenIssueContextMenu()
  if (!openMenu) throw new Error('IssueActionsContextMenu requires an IssueContextMenuProvider ancestor')
  const { focusProps, context } = useFocusedIssue(issue)
  const { className = '', onContextMenu } = children.props
  const row = cloneElement(children, {
    ...focusProps,
    className: `${className} select-none`,
    onContextMenu(event) {
      onContextMenu?.(event)
      openMenu(issue, event)
    },
  })
  return (
    <>
      {row}
      {context}
    </>
  )
}
