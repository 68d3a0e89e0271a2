/*
 * Translates the health of a runtime into colours, icons and text, and draws it as a dot, an icon
 * or a badge. Two tables hold the looks of each health, and the components read from them.
 * "loading" isn't in the tables, so each component handles it before the lookup.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { RuntimeHealth } from '@quorvel/core/runtimes/runtime-health.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { PowerOff, Unplug, Wifi, WifiOff, type LucideIcon } from 'lucide-react'
import { useCallback } from 'react'

/** "loading" means that the data from which the health is derived has not loaded yet. */
type ShownHealth = RuntimeHealth | 'loading'

// Offline runtimes have a hollow dot, so that the state is recognisable without colour.
const hollow = 'border border-faint-foreground bg-surface'
const quiet = 'bg-muted text-muted-foreground'

/**
 * `tone` colours a whole badge here, but only the icon in `HEALTH_ICON`. The two offline states
 * look the same in this table and differ in their icons.
 */
export const HEALTH_VISUAL: Record<RuntimeHealth, { dot: string; tone: string }> = {
  online: { dot: 'bg-success', tone: 'bg-success-wash text-success' },
  recently_lost: { dot: 'bg-warning', tone: 'bg-warning-wash text-warning' },
  offline: { dot: hollow, tone: quiet },
  long_offline: { dot: hollow, tone: quiet },
}

export const HEALTH_ICON: Record<RuntimeHealth, { Icon: LucideIcon; tone: string }> = {
  online: { Icon: Wifi, tone: 'text-success' },
  recently_lost: { Icon: Unplug, tone: 'text-warning' },
  offline: { Icon: WifiOff, tone: 'text-muted-foreground' },
  long_offline: { Icon: PowerOff, tone: 'text-muted-foreground' },
}

export function useHealthLabel(): (health: RuntimeHealth) => string {
  const { t } = useT('runtimes')
  // The function stays the same between renders while `t` does, so other hooks can depend on it.
  return useCallback((health) => t(($) => $.health[health].label), [t])
}

export const HealthDot = ({ health, className }: { health: ShownHealth; className?: string }) => (
  <span
    className={cn(
      'inline-block size-2 flex-none rounded-full',
      health === 'loading' ? 'bg-muted' : HEALTH_VISUAL[health].dot,
      className,
    )}
  />
)

export function HealthIcon({ health, className = 'size-3' }: { health: ShownHealth; className?: string }) {
  // Loading shows the same sign as online, but in a faint colour instead of green.
  const { Icon, tone } = health === 'loading' ? { Icon: Wifi, tone: 'text-faint-foreground' } : HEALTH_ICON[health]
  return <Icon className={cn('flex-none', tone, className)} />
}

export function HealthBadge({ health }: { health: ShownHealth }) {
  // Must come before the return for "loading", because hooks have to run in the same order on each
  // render.
  const labelOf = useHealthLabel()
  if (health === 'loading') {
    return (
      <Badge variant="secondary" className={quiet}>
        —
      </Badge>
    )
  }
  return (
    <Badge variant="secondary" className={HEALTH_VISUAL[health].tone}>
      <HealthDot health={health} className="size-1.5" />
      {labelOf(health)}
    </Badge>
  )
}
