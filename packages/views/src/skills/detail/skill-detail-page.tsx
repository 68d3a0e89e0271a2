import { ApiError } from '@quorvel/core/api/api-error.ts'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { skillDetailOptions } from '@quorvel/core/skills/skill-data.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import { useQuery } from '@tanstack/react-query'
import { FileQuestion } from 'lucide-react'
import { useState } from 'react'
import { CollectionFailure, CollectionPageState } from '../../layout/collection-list/collection-page-state.tsx'
import { ObjectPageSkeleton } from '../../layout/object-page/object-page-skeleton.tsx'
import { ObjectPage } from '../../layout/object-page/object-page.tsx'
import { AppLink } from '../../navigation/app-link.tsx'
import { SkillPage } from './skill-page.tsx'

const isGone = (error: unknown): boolean => error instanceof ApiError && error.status === 404

/** One skill, or why it can't be shown. Mount it anew for each skill. */
export function SkillDetailPage({ skillId }: { skillId: string }) {
  const { t } = useT('skills')
  const failureText = useFailureText()
  const paths = useWorkspacePaths()
  const { data: skill, error, isPending, refetch } = useQuery(skillDetailOptions(useWorkspaceId(), skillId))
  // News of the deletion can come before its answer: the page that asked for it stays until it is left.
  const [isDeleting, setDeleting] = useState(false)
  const segments = [{ href: paths.skills(), label: t(($) => $.page.title) }]
  if (skill && (!isGone(error) || isDeleting))
    return <SkillPage skill={skill} segments={segments} isDeleting={isDeleting} setDeleting={setDeleting} />
  if (isPending)
    return (
      <ObjectPage type="skill" segments={segments} leaf={<Skeleton className="h-3 w-32" />}>
        <ObjectPageSkeleton />
      </ObjectPage>
    )
  const notFound = t(($) => $.detail.not_found)
  return (
    <ObjectPage
      type="skill"
      segments={segments}
      leaf={<span className="text-muted-foreground">{isGone(error) ? notFound : '—'}</span>}
    >
      {isGone(error) ? (
        <CollectionPageState
          className="h-full"
          icon={FileQuestion}
          title={notFound}
          description={t(($) => $.detail.not_found_description)}
          actions={
            <Button variant="outline" size="sm" render={<AppLink href={paths.skills()} />}>
              {t(($) => $.detail.back_to_list)}
            </Button>
          }
        />
      ) : (
        <CollectionFailure
          className="h-full"
          title={t(($) => $.detail.load_failed)}
          description={failureText(error)}
          retryLabel={t(($) => $.page.list_error.retry)}
          onRetry={() => void refetch()}
        />
      )}
    </ObjectPage>
  )
}
