import type { Issue } from '@quorvel/core/types/issue.ts'
import {
  DropdownMenu,
  DropdownMenuContent,
  type DropdownMenuContentProps,
  DropdownMenuTrigger,
  dropdownPrimitives,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { useState, type ReactElement } from 'react'
import type { useRowMenu } from '../../popups/point-menu.ts'
import { useIssueActions } from '../actions/use-issue-actions.ts'
import { IssueActionsMenuItems, type IssueActionsMenuItemsProps } from './issue-actions-menu-items.tsx'

interface IssueActionsDropdownProps extends Pick<
  IssueActionsMenuItemsProps,
  'deleteOptions' | 'archivedInboxItemId' | 'onShowInSidebar'
> {
  issue: Issue
  /** The button that opens the menu. */
  trigger: ReactElement
  align?: DropdownMenuContentProps['align']
  /** The state of a row's menu, which also opens at the pointer. */
  rowMenu?: ReturnType<typeof useRowMenu>
}

/** An issue's actions behind a button. */
export function IssueActionsDropdown({ issue, trigger, align = 'end', rowMenu, ...items }: IssueActionsDropdownProps) {
  const actions = useIssueActions(issue)
  const [isOwnOpen, setOwnOpen] = useState(false)
  const isAtPointer = rowMenu?.menu.point !== undefined
  const close = () => {
    if (rowMenu) rowMenu.setMenu((menu) => ({ ...menu, open: false }))
    else setOwnOpen(false)
  }
  return (
    <DropdownMenu open={rowMenu?.menu.open ?? isOwnOpen} onOpenChange={rowMenu?.onOpenChange ?? setOwnOpen}>
      <DropdownMenuTrigger render={trigger} />
      <DropdownMenuContent
        anchor={isAtPointer ? rowMenu?.anchor : undefined}
        align={isAtPointer ? 'start' : align}
        className="w-auto min-w-56"
      >
        <IssueActionsMenuItems {...items} {...{ issue, actions }} primitives={dropdownPrimitives} onClose={close} />
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
