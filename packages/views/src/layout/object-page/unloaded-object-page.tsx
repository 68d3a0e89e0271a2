import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import { FileQuestion } from 'lucide-react'
import type { ReactNode } from 'react'
import { AppLink } from '../../navigation/app-link.tsx'
import { LoadFailed, CollectionPageState } from '../collection-list/collection-page-state.tsx'
import { ObjectPage, ObjectPageColumn, type ObjectPageProps } from './object-page.tsx'
import { PropertiesSkeleton } from './properties-skeleton.tsx'

interface UnloadedObjectPageProps extends Pick<ObjectPageProps, 'type' | 'segments'> {
  /** The `layoutId` of the loaded page, so that the panel has the same width while the page loads. */
  layoutId: string
  /** The address of the list of such objects. A button leads there if the object is missing. */
  listHref: string
  isPending: boolean
  /** True if the server has no such object. */
  isMissing: boolean
  error: unknown
  onRetry: () => void
  /** The person's unsaved texts, shown if the object is missing. */
  unsavedTexts?: ReactNode
  texts: {
    notFound: string
    notFoundDescription: string
    backToList: string
    loadFailed: string
    retry: string
  }
}

/** Shown instead of an object's page while the object is loading, or if it doesn't exist or could not be loaded. */
export function UnloadedObjectPage({
  layoutId,
  listHref,
  isPending,
  isMissing,
  error,
  onRetry,
  unsavedTexts,
  texts,
  ...page
}: UnloadedObjectPageProps) {
  const failureText = useFailureText()
  if (isPending)
    return (
      <ObjectPage {...page} leaf={<Skeleton className="h-3 w-32" />} layoutId={layoutId} panel={<PropertiesSkeleton />}>
        <LoadingSections />
      </ObjectPage>
    )
  return (
    <ObjectPage {...page} leaf={<span className="text-muted-foreground">{isMissing ? texts.notFound : '—'}</span>}>
      {isMissing ? (
        <CollectionPageState
          className="min-h-full"
          icon={FileQuestion}
          title={texts.notFound}
          description={texts.notFoundDescription}
          actions={
            <Button variant="outline" size="sm" render={<AppLink href={listHref} />}>
              {texts.backToList}
            </Button>
          }
        >
          {unsavedTexts}
        </CollectionPageState>
      ) : (
        <LoadFailed
          className="h-full"
          title={texts.loadFailed}
          description={failureText(error)}
          retryLabel={texts.retry}
          onRetry={onRetry}
        />
      )}
    </ObjectPage>
  )
}

const LoadingSections = () => (
  <ObjectPageColumn>
    <div aria-busy className="flex items-center gap-4">
      <Skeleton className="size-12 flex-none rounded-lg" />
      <div className="flex flex-1 flex-col gap-2">
        <Skeleton className="h-4 w-48" />
        <Skeleton className="h-3 w-72" />
      </div>
    </div>
    {[1, 2, 3].map((section) => (
      <div key={section} className="flex flex-col gap-3">
        <Skeleton className="h-3.5 w-24" />
        <Skeleton className="h-16 w-full" />
      </div>
    ))}
  </ObjectPageColumn>
)
