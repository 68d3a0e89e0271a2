import { cn } from '@quorvel/core/lib/cn.ts'
import { BookOpenText } from 'lucide-react'

/** Same icon as the skills page in the navigation. */
export const SkillIcon = ({ className }: { className?: string }) => (
  <BookOpenText aria-hidden className={cn('size-4 flex-none', className)} />
)
