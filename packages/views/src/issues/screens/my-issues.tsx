/*
 * Shows the issues that concern the signed-in person, with the selected scope kept in the `scope`
 * query parameter instead of component state. `useMyIssuesScope` reads and writes that parameter,
 * the selected scope is mapped to a relation, and the relation together with the user ID forms the
 * scope for `IssueSurface`. Without a user ID, just the page header is rendered.
 */
import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import type { IssueViewMode } from '@quorvel/core/issues/stores/view-state.ts'
import { MY_AGENTS_SCOPE } from '@quorvel/core/paths/my-agents-scope.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { CircleUser, List, Plus } from 'lucide-react'
import { useMemo } from 'react'
import { CollectionPageHeader } from '../../layout/collection-list/collection-page-header.tsx'
import { CollectionPageState } from '../../layout/collection-list/collection-page-state.tsx'
import { useNavigation } from '../../navigation/navigation-context.tsx'
import type { IssuePageContext } from '../surface/issue-surface-content.tsx'
import { IssueSurface } from '../surface/issue-surface.tsx'
import { IssueViewHeader } from '../surface/issue-view-header.tsx'

const modes: IssueViewMode[] = ['board', 'list', 'table', 'swimlane']

/**
 * These values are at once the accepted URL values, the picker's options in this order, and
 * translation keys, so a new one needs a label under `scope`.
 */
const MY_ISSUES_SCOPES = ['all', 'assigned', 'created', 'involved', MY_AGENTS_SCOPE] as const
type MyIssuesScope = (typeof MY_ISSUES_SCOPES)[number]

/** The selected scope. It is stored in the URL, so that links can open the page with it. */
function useMyIssuesScope(): [MyIssuesScope, (scope: string) => void] {
  const { pathname, searchParams, hash, replace } = useNavigation()
  // A missing or unknown value falls back to "all": `?scope=created` selects "created", while
  // `?scope=other` selects "all".
  const scope = MY_ISSUES_SCOPES.find((known) => known === searchParams.get('scope')) ?? 'all'
  const setScope = (next: string) => {
    // Works on a copy, so that other query parameters survive and the current ones aren't mutated.
    const search = new URLSearchParams(searchParams)
    // The default is expressed by leaving the parameter out, which keeps the plain URL and "all"
    // equivalent.
    if (next === 'all') search.delete('scope')
    else search.set('scope', next)
    const query = search.toString()
    replace(pathname + (query && `?${query}`) + hash)
  }
  return [scope, setScope]
}

/**
 * The scope "my agents" uses the relation "involved", because the work of a person's agents counts as involving that
 * person.
 */
const myIssuesRelationFromScope = (scope: MyIssuesScope) => (scope === MY_AGENTS_SCOPE ? 'involved' : scope)

/** The page with the issues that the signed-in person is assigned to, has created or follows. */
export default function MyIssuesPage() {
  const { t } = useT('my-issues')
  const userId = useAuthStore((state) => state.user?.id)
  const [pageScope, setPageScope] = useMyIssuesScope()
  const relation = myIssuesRelationFromScope(pageScope)
  // The empty ID only satisfies the type, since the hook must run before the early return below.
  // No surface is rendered with it.
  const scope = useMemo(() => ({ type: 'my', userId: userId ?? '', relation }) as const, [userId, relation])
  const title = t(($) => $.page.breadcrumb)
  if (!userId) return <CollectionPageHeader icon={List} title={title} />
  const choice = {
    label: t(($) => $.scope.label),
    value: pageScope,
    options: MY_ISSUES_SCOPES.map((value) => ({ value, label: t(($) => $.scope[value]) })),
    onChange: setPageScope,
  }
  return (
    <div className="flex h-full flex-col">
      <IssueSurface
        scope={scope}
        modes={modes}
        batchToolbar="list"
        renderHeader={(page) => (
          <IssueViewHeader {...page} scope={scope} modes={modes} title={title} pageScope={choice} />
        )}
        renderEmpty={(page) => <NothingConcernsYou {...page} />}
      />
    </div>
  )
}

function NothingConcernsYou({ controller, canCreate }: IssuePageContext) {
  const { t } = useT('my-issues')
  // The button's label lives in the "issues" namespace, unlike the other texts here.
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
