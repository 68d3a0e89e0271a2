/*
 * Maps each availability and workload to its icon and colour classes, so that the components
 * showing presence agree on them. It holds no labels; those come from the translations, under the
 * same keys.
 */
import type { AgentAvailability, AgentWorkload } from '@quorvel/core/agents/presence.ts'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { Archive, CircleDashed, Clock, Unplug, Wifi, WifiOff, type LucideIcon } from 'lucide-react'
import type { ComponentType } from 'react'

interface AvailabilityDisplay {
  dotClass: string
  textClass: string
  icon: LucideIcon
}

// Unavailable agents have a dot without a fill, so that the state is also recognisable without colours.
const hollow = 'border border-faint-foreground bg-surface'

/**
 * The `Record` type requires an entry for every availability, so lookups need no fallback.
 */
export const availabilityConfig: Record<AgentAvailability, AvailabilityDisplay> = {
  online: { dotClass: 'bg-success', textClass: 'text-success', icon: Wifi },
  unstable: { dotClass: 'bg-warning', textClass: 'text-warning', icon: Unplug },
  offline: { dotClass: hollow, textClass: 'text-muted-foreground', icon: WifiOff },
  archived: { dotClass: hollow, textClass: 'text-muted-foreground', icon: Archive },
}

/**
 * The icon type asks only for a `className`, which lets `Spinner` stand beside the Lucide icons.
 */
export const workloadConfig: Record<AgentWorkload, { icon: ComponentType<{ className?: string }>; textClass: string }> =
  {
    working: { icon: Spinner, textClass: 'text-brand' },
    queued: { icon: Clock, textClass: 'text-warning' },
    idle: { icon: CircleDashed, textClass: 'text-muted-foreground' },
  }
