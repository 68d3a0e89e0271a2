/*
 * Stacks three placeholder blocks with the corners of cards, leaving the spacing to the parent.
 */
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'

export const DashboardSkeleton = () => (
  <>
    <Skeleton className="h-28 rounded-card" />
    <Skeleton className="h-56 rounded-card" />
    <Skeleton className="h-48 rounded-card" />
  </>
)
