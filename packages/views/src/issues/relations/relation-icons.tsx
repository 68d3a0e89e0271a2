import { cn } from '@quorvel/core/lib/cn.ts'
import { CircleEqual, Flag, type LucideProps } from 'lucide-react'

/** Something holds the issue up. */
export const BlockedByIcon = ({ className, ...props }: LucideProps) => (
  <Flag size={14} className={cn('flex-none text-destructive!', className)} {...props} />
)
/** The issue holds something up. */
export const BlockingIcon = ({ className, ...props }: LucideProps) => (
  <Flag size={14} className={cn('flex-none text-warning!', className)} {...props} />
)
export const DuplicateIcon = ({ className, ...props }: LucideProps) => (
  <CircleEqual size={14} className={cn('flex-none', className)} {...props} />
)
