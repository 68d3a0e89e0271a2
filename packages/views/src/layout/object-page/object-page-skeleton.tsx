import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import { ObjectPageColumn } from './object-page.tsx'

/** Stands for an object's identity and sections while it loads. */
export const ObjectPageSkeleton = () => (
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
