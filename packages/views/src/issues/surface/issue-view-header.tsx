import { useActiveIssueView } from '@quorvel/core/issue-views/use-active-issue-view.ts'
import { type IssueViewMode } from '@quorvel/core/issues/stores/view-state.ts'
import type { IssueSurfaceScope } from '@quorvel/core/issues/surface/query-plan.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { ChartGantt, LayoutList, Rows3, SquareKanban, Table2, type LucideIcon } from 'lucide-react'
import { useEffect } from 'react'
import { toast } from 'sonner'
import {
  CollectionCreateButton,
  CollectionDisplayButton,
} from '../../layout/collection-list/collection-header-buttons.tsx'
import { CollectionPageHeader } from '../../layout/collection-list/collection-page-header.tsx'
import { useBuiltinViewLabel } from '../saved-views/builtin-view-names.ts'
import { useViewStore } from './context/view-store.tsx'
import type { IssuePageContext } from './issue-surface-content.tsx'
import { viewScopeOf } from './saved-views/view-scope.ts'
import { SurfaceWorkingChip } from './surface-working-chip.tsx'
import { isOffered } from './views/issue-views.tsx'

const modeIcons: Record<IssueViewMode, LucideIcon> = {
  board: SquareKanban,
  list: LayoutList,
  table: Table2,
  swimlane: Rows3,
  gantt: ChartGantt,
}

interface IssueViewHeaderProps extends Pick<IssuePageContext, 'controller' | 'canCreate'> {
  /** While no saved view is open. */
  title: string
  scope: IssueSurfaceScope
  modes: readonly IssueViewMode[]
}

// placeholder: filters, search, display options, and the page's saved views
export function IssueViewHeader({ controller, canCreate, title, scope, modes }: IssueViewHeaderProps) {
  const { t } = useT('issues')
  const setViewMode = useViewStore((state) => state.setViewMode)
  const builtinLabel = useBuiltinViewLabel()
  const { activeView, missing, setActive } = useActiveIssueView(useWorkspaceId(), viewScopeOf(scope))
  useEffect(() => {
    if (!missing) return
    setActive(null)
    toast.info(t(($) => $.views.toast_missing))
  }, [missing, setActive, t])
  const { viewMode, openCreateIssue } = controller
  return (
    <CollectionPageHeader
      title={(activeView && (builtinLabel(activeView.id) ?? activeView.name)) || title}
      actions={
        <>
          <SurfaceWorkingChip query={controller.tableQuerySpec} />
          <DropdownMenu>
            <DropdownMenuTrigger render={<CollectionDisplayButton icon={modeIcons[viewMode]} />} />
            <DropdownMenuContent align="end">
              <DropdownMenuRadioGroup value={viewMode} onValueChange={setViewMode}>
                {modes.filter(isOffered).map((mode) => {
                  const Icon = modeIcons[mode]
                  return (
                    <DropdownMenuRadioItem key={mode} value={mode}>
                      <Icon />
                      {t(($) => $.view[mode])}
                    </DropdownMenuRadioItem>
                  )
                })}
              </DropdownMenuRadioGroup>
            </DropdownMenuContent>
          </DropdownMenu>
          {canCreate && (
            <CollectionCreateButton label={t(($) => $.views.new_issue)} onClick={() => openCreateIssue()} />
          )}
        </>
      }
    />
  )
}
