import { cn } from '@quorvel/core/lib/cn.ts'
import { Ban, CircleCheck, CircleX, Clock } from 'lucide-react'

export function OutcomeIcon({ outcome, className }: { outcome: string; className?: string }) {
  const props = { size: 12, 'aria-hidden': true }
  switch (outcome) {
    case 'ok':
    case 'approved':
      return <CircleCheck {...props} className={cn('flex-none text-success', className)} />
    case 'pending':
    case 'rate_limited':
      return <Clock {...props} className={cn('flex-none text-warning', className)} />
    case 'blocked':
      return <Ban {...props} className={cn('flex-none text-muted-foreground', className)} />
    default:
      return <CircleX {...props} className={cn('flex-none text-destructive', className)} />
  }
}
