/*
 * Shows a placeholder with a spinner while a preview is rendering. The upper bar and the text keep
 * their size, and the large area between them takes the remaining height, so in a low block only
 * this area shrinks.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'

/** Fills its container, which must already have the block's expected height. */
export function DynamicBlockSkeleton({ className }: { className?: string }) {
  const { t } = useT('editor')
  return (
    <div className={cn('flex h-full flex-col gap-3 p-4', className)}>
      <Skeleton className="h-3 w-[38%] flex-none" />
      <Skeleton className="min-h-0 flex-1" />
      <p className="flex flex-none items-center gap-2 text-caption text-muted-foreground">
        <Spinner />
        {t(($) => $.dynamic_block.rendering)}
      </p>
    </div>
  )
}
