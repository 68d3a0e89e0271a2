import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import type { IssueViewMode } from '@quorvel/core/issues/stores/view-state.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { CircleUser, Plus } from 'lucide-react'
import { useMemo } from 'react'
import { CollectionPageHeader } from '../../layout/collection-list/collection-page-header.tsx'
import { CollectionPageState } from '../../layout/collection-list/collection-page-state.tsx'
import type { IssuePageContext } from '../surface/issue-surface-content.tsx'
import { IssueSurface } from '../surface/issue-surface.tsx'
import { IssueViewHeader } from '../surface/issue-view-header.tsx'

const modes: IssueViewMode[] = ['board', 'list', 'table', 'swimlane']

/** What is assigned to the signed-in person, or made or followed by them. */
export default function MyIssuesPage() {
  const { t } = useT('my-issues')
  const userId = useAuthStore((state) => state.user?.id)
  // placeholder: one relation alone, and the work of the person's agents, by the address's "scope"
  const scope = useMemo(() => ({ type: 'my', userId: userId ?? '', relation: 'all' }) as const, [userId])
  const title = t(($) => $.page.breadcrumb)
  if (!userId) return <CollectionPageHeader title={title} />
  return (
    <div className="flex h-full flex-col">
      <IssueSurface
        scope={scope}
        modes={modes}
        batchToolbar="list"
        renderHeader={(page) => <IssueViewHeader {...page} scope={scope} modes={modes} title={title} />}
        renderEmpty={(page) => <NothingConcernsYou {...page} />}
      />
    </div>
  )
}

function NothingConcernsYou({ controller, canCreate }: IssuePageContext) {
  const { t } = useT('my-issues')
  const { t: tIssues } = useT('issues')
  return (
    <CollectionPageState
      icon={CircleUser}
      className="flex-1"
      title={t(($) => $.page.empty_title)}
      description={t(($) => $.page.empty_description)}
      actions={
        canCreate && (
          <Button size="sm" onClick={() => controller.openCreateIssue()}>
            <Plus />
            {tIssues(($) => $.views.new_issue)}
          </Button>
        )
      }
    />
  )
}
