import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import type { ReactNode } from 'react'
import { DocFrame, docTitleClass, useDocSummary } from './doc-frame.tsx'

interface DocPageSkeletonProps {
  docId: string
  /** Shown instead of the placeholder lines. */
  children?: ReactNode
}

export function DocPageSkeleton({ docId, children }: DocPageSkeletonProps) {
  const { t } = useT('docs')
  const { summary } = useDocSummary(docId)
  return (
    <DocFrame docId={docId} busy>
      {children ?? (
        <>
          {summary ? (
            <h1 className={cn(docTitleClass, !summary.title && 'text-faint-foreground')}>
              {summary.title || t(($) => $.untitled)}
            </h1>
          ) : (
            <Skeleton className="h-8 w-3/5" />
          )}
          <div className="flex animate-in flex-col gap-3 fill-mode-both delay-150 fade-in">
            <div className="flex items-center gap-2">
              <Skeleton className="size-5 rounded-full" />
              <Skeleton className="h-3 w-28" />
            </div>
            <Skeleton className="mt-3 h-3 w-full" />
            <Skeleton className="h-3 w-11/12" />
            <Skeleton className="h-3 w-full" />
            <Skeleton className="h-3 w-3/5" />
          </div>
        </>
      )}
    </DocFrame>
  )
}
