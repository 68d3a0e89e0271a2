import type { Issue } from '@quorvel/core/types/issue.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { contextPrimitives } from '@quorvel/ui/components/context-menu.tsx'
import { useState, type MouseEvent } from 'react'
import type { ScopeSubmenu } from '../../context-menu/context-menu-scopes.ts'
import { ContextMenuScopeSubmenu } from '../../context-menu/menu-action-groups.tsx'
import { useIssueActions } from '../actions/use-issue-actions.ts'
import { IssueActionsMenuItems } from './issue-actions-menu-items.tsx'
import { MenuAtPointer } from './menu-at-pointer.tsx'
import { StopRunConfirmDialog } from './stop-run.tsx'

/** "sidebar" has a fixed width, which fits the panel beside the page. */
export type IssueContextMenuVariant = 'full' | 'sidebar'

interface IssueContextMenuSingletonProps {
  issue: Issue
  position: { x: number; y: number }
  /** Actions of the object around the issue, such as the comment that mentions it. */
  submenu: ScopeSubmenu | null
  open: boolean
  onOpenChange: (open: boolean) => void
  variant: IssueContextMenuVariant
}

/** The context menu of an issue. An `IssueContextMenuProvider` mounts it on the first right-click. */
export function IssueContextMenuSingleton({
  issue,
  position,
  submenu,
  open,
  onOpenChange,
  variant,
}: IssueContextMenuSingletonProps) {
  const actions = useIssueActions(issue)
  const [stopping, setStopping] = useState<AgentTask | null>(null)
  /** The backdrop of the open menu covers the page, so a right-click on another row has to be passed on to that row. */
  const passOn = (event: MouseEvent) => {
    event.stopPropagation()
    const { target, clientX, clientY } = event
    if (!(target instanceof Element) || target.closest('[role=menu]')) return
    event.preventDefault()
    onOpenChange(false)
    const below = document.elementsFromPoint(clientX, clientY).find((element) => element !== target)
    below?.dispatchEvent(
      new window.MouseEvent('contextmenu', { bubbles: true, cancelable: true, button: 2, clientX, clientY }),
    )
  }
  return (
    <>
      {/* Events of the menu and its backdrop bubble through this element, although they render in a portal. */}
      <div className="contents" onContextMenu={passOn}>
        <MenuAtPointer
          point={position}
          open={open}
          onOpenChange={onOpenChange}
          className={variant === 'sidebar' ? 'w-62' : undefined}
        >
          <IssueActionsMenuItems
            issue={issue}
            actions={actions}
            primitives={contextPrimitives}
            onClose={() => onOpenChange(false)}
            onStopRun={setStopping}
          />
          <ContextMenuScopeSubmenu submenu={submenu} primitives={contextPrimitives} />
        </MenuAtPointer>
      </div>
      {/* Outside the element above, because that element passes right-clicks on to the page below the menu. */}
      {stopping && (
        <StopRunConfirmDialog
          key={stopping.id}
          issueId={stopping.issue_id}
          task={stopping}
          onClose={() => setStopping(null)}
        />
      )}
    </>
  )
}
