import { useT } from '@quorvel/core/lib/use-t.ts'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { Lock } from 'lucide-react'

/**
 * Marks a private project, which only its members can see. It is positioned above the row's link, so that it receives
 * hover events for its tooltip.
 */
export function PrivateProjectLock() {
  const { t } = useT('layout')
  const label = t(($) => $.panels.work.private_project)
  return (
    <DeferredTooltip
      content={label}
      trigger={
        <span
          role="img"
          aria-label={label}
          className="relative z-1 flex-none text-faint-foreground in-data-[active=true]:text-muted-foreground"
        >
          <Lock size={12} aria-hidden />
        </span>
      }
    />
  )
}
