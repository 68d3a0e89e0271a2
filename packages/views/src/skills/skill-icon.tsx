import { cn } from '@quorvel/core/lib/cn.ts'
import { BookOpenText } from 'lucide-react'

/** The sign of a skill, the same as that of the skills page. */
export const SkillIcon = ({ className }: { className?: string }) => (
  <BookOpenText aria-hidden className={cn('size-4 flex-none', className)} />
)
