import type { IssueSurfaceScope } from '@quorvel/core/issues/surface/query-plan.ts'
import type { IssueViewMode } from '@quorvel/core/issues/stores/view-state.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { ListTodo, Plus } from 'lucide-react'
import { CollectionPageState } from '../../layout/collection-list/collection-page-state.tsx'
import type { IssuePageContext } from '../surface/issue-surface-content.tsx'
import { IssueSurface } from '../surface/issue-surface.tsx'
import { IssueViewHeader } from '../surface/issue-view-header.tsx'

const modes: IssueViewMode[] = ['board', 'list', 'table', 'swimlane']
// placeholder: a choice between the issues of everybody, of members and of agents
const scope: IssueSurfaceScope = { type: 'workspace', actorKind: 'all' }

/** The issues of the whole workspace. */
export default function IssuesPage() {
  const { t } = useT('issues')
  return (
    <div className="flex h-full flex-col">
      <IssueSurface
        scope={scope}
        modes={modes}
        batchToolbar="list"
        renderHeader={(page) => (
          <IssueViewHeader {...page} scope={scope} modes={modes} title={t(($) => $.views.builtin.all_issues)} />
        )}
        renderEmpty={(page) => <NoIssues {...page} />}
      />
    </div>
  )
}

// placeholder: a chat in which an agent helps to break the work down
function NoIssues({ controller, canCreate }: IssuePageContext) {
  const { t } = useT('issues')
  return (
    <CollectionPageState
      icon={ListTodo}
      className="flex-1"
      title={t(($) => $.page.empty_title)}
      description={t(($) => $.page.empty_description)}
      actions={
        canCreate && (
          <Button size="sm" onClick={() => controller.openCreateIssue()}>
            <Plus />
            {t(($) => $.views.new_issue)}
          </Button>
        )
      }
    />
  )
}
