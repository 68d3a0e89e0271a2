/*
 * Shows the workspace's issues by giving one `IssueSurface` a scope, a list of view modes and two
 * render callbacks. The chosen actor kind is read through `useIssuesScope`, becomes part of the
 * scope, and is changed by the picker that the header gets as `pageScope`. The empty state
 * receives the page context from the surface, so its create button acts through that surface's own
 * controller.
 */
import { useIssuesScope } from '@quorvel/core/issues/stores/issues-scope-store.ts'
import type { ActorKind, IssueSurfaceScope } from '@quorvel/core/issues/surface/query-plan.ts'
import type { IssueViewMode } from '@quorvel/core/issues/stores/view-state.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { ListTodo, MessageSquare, Plus } from 'lucide-react'
import { useMemo } from 'react'
import { useStartChatWithDraft } from '../../chat/use-start-chat-with-draft.ts'
import { CollectionPageState } from '../../layout/collection-list/collection-page-state.tsx'
import type { IssuePageContext } from '../surface/issue-surface-content.tsx'
import { IssueSurface } from '../surface/issue-surface.tsx'
import { IssueViewHeader } from '../surface/issue-view-header.tsx'

const modes: IssueViewMode[] = ['board', 'list', 'table', 'swimlane']

/** The page with all issues of the workspace. */
export default function IssuesPage() {
  const { t } = useT('issues')
  const [actorKind, setActorKind] = useIssuesScope('issues')
  // The object stays the same between renders until the actor kind changes, so a consumer that
  // compares scopes by reference sees no change.
  const scope = useMemo((): IssueSurfaceScope => ({ type: 'workspace', actorKind }), [actorKind])
  const pageScope = {
    label: t(($) => $.views.scope_label),
    value: actorKind,
    options: (['all', 'members', 'agents'] as const).map((value) => ({
      value,
      label: t(($) => $.views.scope[value]),
    })),
    // The cast checks nothing. It relies on the picker reporting only values from `options`, so a
    // new option must also be a valid `ActorKind`.
    onChange: (value: string) => setActorKind(value as ActorKind),
  }
  return (
    <div className="flex h-full flex-col">
      <IssueSurface
        scope={scope}
        modes={modes}
        batchToolbar="list"
        renderHeader={(page) => (
          <IssueViewHeader
            {...page}
            scope={scope}
            modes={modes}
            title={t(($) => $.views.builtin.all_issues)}
            pageScope={pageScope}
          />
        )}
        renderEmpty={(page) => <NoIssues {...page} />}
      />
    </div>
  )
}

function NoIssues({ controller, canCreate }: IssuePageContext) {
  const { t } = useT('issues')
  // Can be falsy. The empty state then offers only the create button.
  const startChat = useStartChatWithDraft()
  return (
    <CollectionPageState
      icon={ListTodo}
      className="flex-1"
      title={t(($) => $.page.empty_title)}
      description={t(($) => $.page.empty_description)}
      actions={
        canCreate && (
          <>
            <Button size="sm" onClick={() => controller.openCreateIssue()}>
              <Plus />
              {t(($) => $.views.new_issue)}
            </Button>
            {startChat && (
              <Button variant="outline" size="sm" onClick={() => startChat(t(($) => $.page.break_down_prompt))}>
                <MessageSquare />
                {t(($) => $.page.break_down_with_chat)}
              </Button>
            )}
          </>
        )
      }
    />
  )
}
