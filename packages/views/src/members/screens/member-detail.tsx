/*
 * Takes the member's id from the path and shows one of four states: the member's issues, a
 * skeleton, a member that is not there, or a failed load. The member is looked up in the
 * workspace's member list, so there is no request for a single member. A member that was found
 * comes first, so a failed refetch does not replace a page that still has its data.
 */
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { decodeRouteParam, segmentsOf } from '@quorvel/core/paths/tab-url.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { memberListOptions } from '@quorvel/core/workspace/members.ts'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import { useQuery } from '@tanstack/react-query'
import { UserRound } from 'lucide-react'
import { CollectionPageState, LoadFailed } from '../../layout/collection-list/collection-page-state.tsx'
import { ObjectPage } from '../../layout/object-page/object-page.tsx'
import { PropertiesSkeleton } from '../../layout/object-page/properties-skeleton.tsx'
import { useNavigation } from '../../navigation/navigation-context.tsx'
import { MemberIssues, MEMBER_PANEL_LAYOUT } from '../detail/member-issues.tsx'

/** The page of a member. */
export default function MemberDetailScreen() {
  // The id is the third segment, and decoding lets one with escaped characters match its
  // `user_id`.
  const [, , id = ''] = segmentsOf(useNavigation().pathname).map(decodeRouteParam)
  return <MemberDetailPage userId={id} />
}

/**
 * Gets the id as a prop and does not read the route, so tests can render it directly.
 */
export function MemberDetailPage({ userId }: { userId: string }) {
  const { t } = useT('members')
  const paths = useWorkspacePaths()
  const failureText = useFailureText()
  const { data: members, isPending, error, refetch } = useQuery(memberListOptions(useWorkspaceId()))
  const member = members?.find(({ user_id }) => user_id === userId)
  // Shared by the loading state and the two states without a member. `MemberIssues` takes only the
  // segments, as it sets the type itself.
  const page = {
    type: 'member',
    segments: [{ href: `${paths.settings()}?tab=members`, label: t(($) => $.detail.members_breadcrumb) }],
  }
  // The key mounts the page anew for another member, so no component state is carried over from
  // the previous one.
  if (member) return <MemberIssues key={userId} member={member} segments={page.segments} />
  if (isPending)
    return (
      <ObjectPage
        {...page}
        layoutId={MEMBER_PANEL_LAYOUT}
        leaf={<Skeleton className="h-3 w-24" />}
        panel={<PropertiesSkeleton rows={3} />}
      >
        <div aria-busy className="flex flex-col gap-1 p-2">
          {[1, 2, 3, 4, 5, 6].map((row) => (
            <Skeleton key={row} className="h-9 w-full" />
          ))}
        </div>
      </ObjectPage>
    )
  // The query has settled without a match. If there is a list, the member is not in it; if there
  // is none, the request failed and can be repeated.
  return (
    <ObjectPage
      {...page}
      leaf={<span className="text-muted-foreground">{t(($) => $.detail.breadcrumb_fallback)}</span>}
    >
      {members ? (
        <CollectionPageState
          icon={UserRound}
          className="h-full"
          title={t(($) => $.detail.not_found_title)}
          description={t(($) => $.detail.not_found_description)}
        />
      ) : (
        <LoadFailed
          className="h-full"
          title={t(($) => $.detail.load_failed)}
          description={failureText(error)}
          retryLabel={t(($) => $.detail.retry)}
          onRetry={() => void refetch()}
        />
      )}
    </ObjectPage>
  )
}
