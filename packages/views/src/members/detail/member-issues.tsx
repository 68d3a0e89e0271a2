/*
 * Places a member's issue list in an object page, with the list's controls in that page's header.
 * The relation comes from a store and becomes part of the scope that `IssueSurface` shows. The
 * surface hands its controller to `renderHeader`, which sends the tools through a portal into the
 * header. Choosing another relation there writes to the store, and this component renders again
 * with a new scope.
 */
import { actorIssuesViewStore } from '@quorvel/core/issues/stores/actor-issues-view-store.ts'
import type { IssueViewMode } from '@quorvel/core/issues/stores/view-state.ts'
import { issueScopeKey } from '@quorvel/core/issues/surface/query-plan.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Member } from '@quorvel/core/types/workspace.ts'
import { List } from 'lucide-react'
import { useMemo, useState } from 'react'
import { createPortal } from 'react-dom'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { IssueSurface } from '../../issues/surface/issue-surface.tsx'
import type { BreadcrumbSegment } from '../../layout/breadcrumb-header.tsx'
import { CollectionPageState } from '../../layout/collection-list/collection-page-state.tsx'
import { ObjectPage } from '../../layout/object-page/object-page.tsx'
import { MemberIssueTools } from './member-issue-tools.tsx'
import { MemberProperties } from './member-properties.tsx'

/**
 * The loading state in `member-detail.tsx` passes the same id, so both states refer to one panel
 * layout.
 */
export const MEMBER_PANEL_LAYOUT = 'quorvel_member_detail_layout'
/**
 * The list is the only view on offer here.
 */
const modes: readonly IssueViewMode[] = ['list']

interface MemberIssuesProps {
  member: Member
  segments: readonly BreadcrumbSegment[]
}

/** Shows a member's issues, with the member's profile in the sidebar. */
export function MemberIssues({ member, segments }: MemberIssuesProps) {
  const { t } = useT('issues')
  const { user_id: actorId, name } = member
  // The store is not looked up by member, so a relation chosen for one member still holds when
  // another is opened.
  const { scope: relation, setScope } = actorIssuesViewStore()
  // The object stays the same until the member or the relation changes. A render for another
  // reason, such as `tools` being set, does not give the surface a new scope.
  const scope = useMemo(() => ({ type: 'actor', actorType: 'member', actorId, relation }) as const, [actorId, relation])
  // The tools render in the page's header through a portal, because they need the state of the issue view.
  const [tools, setTools] = useState<HTMLElement | null>(null)
  // On the first render `tools` is null and the header has no controls yet. The callback ref then
  // stores the span in state, which renders again and gives the portal its target. A plain ref
  // would not cause that second render.
  return (
    <ObjectPage
      type="member"
      layoutId={MEMBER_PANEL_LAYOUT}
      segments={segments}
      leaf={
        <span className="flex min-w-0 items-center gap-1.5">
          <ActorAvatar actorType="member" actorId={actorId} size="xs" profileLink={false} />
          <span className="truncate">{name}</span>
        </span>
      }
      actions={<span ref={setTools} className="flex items-center gap-1" />}
      panel={<MemberProperties member={member} />}
    >
      <div className="flex h-full flex-col">
        <IssueSurface
          scope={scope}
          modes={modes}
          // Both relations share their filters, because one button resets them all.
          surfaceKey={issueScopeKey({ ...scope, relation: 'assigned' })}
          batchToolbar="always"
          renderHeader={({ controller }) =>
            tools &&
            createPortal(
              <MemberIssueTools controller={controller} relation={relation} onScopeChange={setScope} />,
              tools,
            )
          }
          renderEmpty={() => (
            <CollectionPageState
              icon={List}
              className="flex-1"
              title={t(($) => $.actor_issues.empty[relation].title)}
            />
          )}
        />
      </div>
    </ObjectPage>
  )
}
