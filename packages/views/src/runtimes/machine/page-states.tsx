import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import { CircleAlert, FileQuestionMark } from 'lucide-react'
import type { ReactNode } from 'react'
import { LoadFailed, CollectionPageState } from '../../layout/collection-list/collection-page-state.tsx'
import { ObjectPage, ObjectPageColumn } from '../../layout/object-page/object-page.tsx'
import { PropertiesSkeleton } from '../../layout/object-page/properties-skeleton.tsx'
import { AppLink } from '../../navigation/app-link.tsx'

/** The breadcrumb segment that links to the list of runtimes. */
export function useRuntimesSegment() {
  const { t } = useT('runtimes')
  return { href: useWorkspacePaths().runtimes(), label: t(($) => $.page.title) }
}

const bar = 'rounded-full'

const IdentitySkeleton = () => (
  <div className="flex items-center gap-4">
    <Skeleton className="size-12 rounded-lg" />
    <div className="flex flex-col gap-2">
      <Skeleton className={`h-4 w-44 ${bar}`} />
      <Skeleton className={`h-3 w-64 ${bar}`} />
    </div>
  </div>
)

/** Placeholder for the page of a machine while the runtimes load. */
export const MachineLoading = ({ layoutId }: { layoutId: string }) => (
  <ObjectPage
    type="runtime"
    layoutId={layoutId}
    segments={[useRuntimesSegment()]}
    leaf={<Skeleton className={`h-3.5 w-28 ${bar}`} />}
    panel={<PropertiesSkeleton />}
  >
    <ObjectPageColumn className="max-w-230">
      <IdentitySkeleton />
      <div className="flex flex-col gap-3">
        <Skeleton className={`h-4 w-24 ${bar}`} />
        <div className="flex flex-col rounded-card border border-surface-border px-4">
          {[1, 2, 3].map((row) => (
            <div key={row} className="flex h-14 items-center">
              <Skeleton className={`h-3.5 w-full ${bar}`} />
            </div>
          ))}
        </div>
      </div>
    </ObjectPageColumn>
  </ObjectPage>
)

/** Placeholder for the page of one runtime or service while it loads. */
export const RuntimeBodySkeleton = () => (
  <ObjectPageColumn>
    <IdentitySkeleton />
    <Skeleton className="h-80 rounded-card" />
  </ObjectPageColumn>
)

function BackToRuntimes() {
  const { t } = useT('runtimes')
  return (
    <Button variant="outline" size="sm" render={<AppLink href={useWorkspacePaths().runtimes()} />}>
      {t(($) => $.detail.all_runtimes)}
    </Button>
  )
}

const Message = ({ leaf, children }: { leaf: string; children: ReactNode }) => (
  <ObjectPage
    type="runtime"
    segments={[useRuntimesSegment()]}
    leaf={<span className="text-muted-foreground">{leaf}</span>}
  >
    <div className="grid min-h-full place-items-center">{children}</div>
  </ObjectPage>
)

export function MachineNotFound() {
  const { t } = useT('runtimes')
  const title = t(($) => $.machine.not_found_title)
  return (
    <Message leaf={title}>
      <CollectionPageState
        icon={CircleAlert}
        tone="destructive"
        title={title}
        description={t(($) => $.machine.not_found_hint)}
        actions={<BackToRuntimes />}
      />
    </Message>
  )
}

export function RuntimeNotFound() {
  const { t } = useT('runtimes')
  const title = t(($) => $.detail_page.not_found_title)
  return (
    <Message leaf={title}>
      <CollectionPageState
        icon={FileQuestionMark}
        title={title}
        description={t(($) => $.detail_page.not_found_hint)}
        actions={<BackToRuntimes />}
      />
    </Message>
  )
}

/** The page of a machine if the runtimes couldn't be loaded, so that it is unknown whether the machine exists. */
export function MachineFailure({ error, onRetry }: { error: Error; onRetry: () => void }) {
  const { t } = useT('runtimes')
  const failureText = useFailureText()
  return (
    <Message leaf={t(($) => $.page.load_failed)}>
      <LoadFailed
        title={t(($) => $.page.load_failed)}
        description={failureText(error)}
        retryLabel={t(($) => $.usage.retry)}
        onRetry={onRetry}
        actions={<BackToRuntimes />}
      />
    </Message>
  )
}
