import { cn } from '@quorvel/core/lib/cn.ts'
import { CircleEqual, Flag, type LucideProps } from 'lucide-react'

/** Icon for an issue that is blocked by another one. */
export const BlockedByIcon = ({ className, ...props }: LucideProps) => (
  <Flag size={14} className={cn('flex-none text-destructive!', className)} {...props} />
)
/** Icon for an issue that blocks another one. */
export const BlockingIcon = ({ className, ...props }: LucideProps) => (
  <Flag size={14} className={cn('flex-none text-warning!', className)} {...props} />
)
export const DuplicateIcon = ({ className, ...props }: LucideProps) => (
  <CircleEqual size={14} className={cn('flex-none', className)} {...props} />
)
