import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'

export const TimelineSkeleton = () => (
  <div aria-busy className="flex animate-in flex-col gap-6 px-4 py-3 delay-150 fade-in fill-mode-backwards">
    {[0, 1].map((row) => (
      <div key={row} className="flex gap-3">
        <Skeleton className="size-6 flex-none rounded-full" />
        <div className="flex flex-1 flex-col gap-2 pt-1.5">
          <Skeleton className="h-3 w-32" />
          <Skeleton className="h-3 w-full" />
          <Skeleton className="h-3 w-4/5" />
        </div>
      </div>
    ))}
  </div>
)
