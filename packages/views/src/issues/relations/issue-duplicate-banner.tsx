/*
 * Shows a link to the original of a duplicate, and a button that removes the mark. The issue
 * passed in supplies only the id for the query and the status; the original comes from the query
 * result. The button changes nothing itself but hands over to `onUnmark`, and the banner
 * disappears once the status or the query result no longer fits.
 */
import { issueRouteRef } from '@quorvel/core/issues/refs/issue-ref.ts'
import { issueDuplicatesOptions } from '@quorvel/core/issues/relations/issue-duplicates.ts'
import { issueStatusCategory } from '@quorvel/core/issues/status-category.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { useQuery } from '@tanstack/react-query'
import { ArrowRight } from 'lucide-react'
import { AppLink } from '../../navigation/app-link.tsx'
import { WorkspaceStatusIcon } from '../glyphs/workspace-status-icon.tsx'

export interface IssueDuplicateBannerProps {
  issue: Pick<Issue, 'id' | 'status'>
  /** Called when the user removes the duplicate mark. Must reopen the issue. */
  onUnmark: () => void
}

/** Banner above the title of a duplicate issue, with a link to the original. */
export function IssueDuplicateBanner({ issue, onUnmark }: IssueDuplicateBannerProps) {
  const { t } = useT('issues')
  const ws = useWorkspaceId()
  const paths = useWorkspacePaths()
  // `data` is undefined until the query has loaded, so the banner is absent at first and appears
  // later. The relations section uses the same options, so both read one cache entry.
  const { data } = useQuery(issueDuplicatesOptions(ws, issue.id))
  const original = data?.duplicate_of
  // Both checks are needed. A cancelled issue need not be a duplicate, and a reopened one must
  // lose the banner even while the cached result still names an original. The return has to stay
  // below the hooks.
  if (issue.status !== 'cancelled' || !original) return null
  return (
    <div className="flex items-center gap-1 rounded-md bg-surface-sunken pr-1 text-label font-normal">
      <AppLink
        href={paths.issueDetail(issueRouteRef(original))}
        newTabTitle={original.identifier}
        className="group/original flex h-9 min-w-0 flex-1 items-center gap-2 rounded-md px-3"
      >
        <span className="flex-none text-muted-foreground">{t(($) => $.duplicates.banner_prefix)}</span>
        <WorkspaceStatusIcon status={original.status} category={issueStatusCategory(original)} className="size-3.5" />
        <span translate="no" className="flex-none font-mono text-caption text-muted-foreground">
          {original.identifier}
        </span>
        <span className="truncate group-hover/original:underline">{original.title}</span>
        <ArrowRight size={14} aria-hidden className="flex-none text-muted-foreground" />
      </AppLink>
      <Button variant="ghost" size="sm" onClick={onUnmark}>
        {t(($) => $.duplicates.unmark)}
      </Button>
    </div>
  )
}
