/*
 * Renders the submenu that switches a view between private and visible to the workspace. The
 * current value comes from the `view` prop and a choice goes straight to `setVisibility`, so the
 * selection changes only once a new `view` is passed in.
 */
import type { IssueView } from '@quorvel/core/api/endpoints/views.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import {
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { Globe, Lock } from 'lucide-react'
import { ItemLabel } from '../menu/submenu-panel.tsx'
import type { IssueViewActions } from './use-issue-view-actions.ts'

interface ViewVisibilityMenuItemsProps {
  view: IssueView
  actions: Pick<IssueViewActions, 'canManage' | 'setVisibility'>
}

/** Menu items that share a view or make it private. Hidden for views of "My issues", which are always private. */
export function ViewVisibilityMenuItems({ view, actions }: ViewVisibilityMenuItemsProps) {
  const { t } = useT('issues')
  // `useT` has to stay above this return, because React needs the same hooks to run on each
  // render.
  if (view.scope_type === 'my' || !actions.canManage(view)) return null
  // Any visibility other than `workspace` is shown as private, in the trigger's icon and label as
  // well as in the selected radio item.
  const isShared = view.visibility === 'workspace'
  const onlyMe = t(($) => $.views.only_me)
  const members = t(($) => $.views.workspace_members)
  return (
    <DropdownMenuSub>
      <DropdownMenuSubTrigger>
        {isShared ? <Globe /> : <Lock />}
        <ItemLabel label={t(($) => $.views.visible_to)} value={isShared ? members : onlyMe} />
      </DropdownMenuSubTrigger>
      <DropdownMenuSubContent className="w-auto">
        <DropdownMenuRadioGroup
          value={isShared ? 'workspace' : 'private'}
          onValueChange={(visibility: string) => void actions.setVisibility(view, visibility)}
        >
          <DropdownMenuRadioItem value="private">
            <Lock />
            {onlyMe}
          </DropdownMenuRadioItem>
          <DropdownMenuRadioItem value="workspace">
            <Globe />
            {members}
          </DropdownMenuRadioItem>
        </DropdownMenuRadioGroup>
      </DropdownMenuSubContent>
    </DropdownMenuSub>
  )
}
