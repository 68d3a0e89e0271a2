import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import {
  Ban,
  CalendarClock,
  CircleCheck,
  CircleX,
  Clock,
  ListPlus,
  Play,
  Plug,
  ShieldX,
  TriangleAlert,
  Webhook,
  type LucideIcon,
} from 'lucide-react'
import { useCallback } from 'react'
import { ROUTE_ICON_COMPONENTS } from '../layout/route-icons.ts'

export const AutopilotIcon = ROUTE_ICON_COMPONENTS.Zap

/** The types of triggers, in menu order. Only old triggers have the type "api"; it can't be chosen for new ones. */
export const TRIGGER_KINDS = ['schedule', 'webhook', 'api'] as const

export const TRIGGER_ICONS: Partial<Record<string, LucideIcon>> = { schedule: Clock, webhook: Webhook, api: Plug }

/** What a run of an autopilot creates, in menu order. */
export const OUTPUT_MODES = [
  { mode: 'create_issue', icon: ListPlus },
  { mode: 'run_only', icon: Play },
] as const

export interface StatusVisual {
  /** The icon of a finished run. Undefined for running ones, which show a spinner. */
  icon?: LucideIcon
  className: string
}

const runVisuals = {
  issue_created: { icon: ListPlus, className: 'text-muted-foreground' },
  running: { className: 'text-brand' },
  completed: { icon: CircleCheck, className: 'text-muted-foreground' },
  failed: { icon: CircleX, className: 'text-destructive' },
  skipped: { icon: Ban, className: 'text-muted-foreground' },
} satisfies Record<string, StatusVisual>
export type RunStatus = keyof typeof runVisuals

/** Returns a known status. An unknown one, from a newer server, is displayed like "issue created". */
export const knownRunStatus = (status: string): RunStatus =>
  Object.hasOwn(runVisuals, status) ? (status as RunStatus) : 'issue_created'
export const runVisual = (status: string): StatusVisual => runVisuals[knownRunStatus(status)]

const deliveryVisuals = new Map<string, StatusVisual>([
  ['queued', { icon: CalendarClock, className: 'text-muted-foreground' }],
  ['processing', { className: 'text-brand' }],
  ['dispatched', { icon: CircleCheck, className: 'text-muted-foreground' }],
  ['ignored', { icon: Ban, className: 'text-muted-foreground' }],
  ['rejected', { icon: ShieldX, className: 'text-destructive' }],
  ['failed', { icon: TriangleAlert, className: 'text-destructive' }],
])
export const visualForStatus = (status: string): StatusVisual =>
  deliveryVisuals.get(status) ?? { icon: Webhook, className: 'text-muted-foreground' }

export function AutopilotStatusIcon({
  visual: { icon: Icon, className },
  size = 16,
}: {
  visual: StatusVisual
  size?: number
}) {
  return Icon ? (
    <Icon size={size} aria-hidden className={cn('flex-none', className)} />
  ) : (
    <Spinner className={cn('flex-none', size === 14 && 'size-3.5', className)} />
  )
}

/** Returns functions that translate the server's codes. Unknown ones are shown unchanged. */
export function useAutopilotWords() {
  const { t } = useT('autopilots')
  return {
    triggerKind: useCallback((kind: string) => t(($) => $.trigger_kind[kind], { defaultValue: kind }), [t]),
    executionMode: useCallback((mode: string) => t(($) => $.execution_mode[mode], { defaultValue: mode }), [t]),
    runStatus: useCallback((status: string) => t(($) => $.run_status[status], { defaultValue: status }), [t]),
    status: useCallback((status: string) => t(($) => $.status[status], { defaultValue: status }), [t]),
  }
}
