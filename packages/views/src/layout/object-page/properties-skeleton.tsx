import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'

/** Placeholder for the properties beside an object while the object loads. */
export const PropertiesSkeleton = ({ rows = 5 }: { rows?: number }) => (
  <div aria-busy className="flex flex-col gap-4 px-5 py-2">
    <Skeleton className="h-3 w-20 rounded-full" />
    {Array.from({ length: rows }, (_, row) => (
      <Skeleton key={row} className="h-3.5 rounded-full" />
    ))}
  </div>
)
