import type { AppScope } from '@quorvel/core/api/endpoints/connected-apps.ts'
import type { AppAccountStatus } from '@quorvel/core/connected-apps/accounts.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { TruncatedTooltip } from '@quorvel/ui/components/truncated-tooltip.tsx'
import { Activity, Building2, CircleUser, Clock, Ellipsis, TriangleAlert, Unplug } from 'lucide-react'
import { useAppStatusLabel } from '../use-app-status-label.ts'

interface AccountOwnerProps {
  scope: AppScope
  /** Replaces "Team account" or "Your account". */
  label?: string
  detail?: string | undefined
}

export function AccountOwner({ scope, label, detail }: AccountOwnerProps) {
  const { t } = useT('settings')
  const Icon = scope === 'team' ? Building2 : CircleUser
  const owner = scope === 'team' ? t(($) => $.connected_apps.owner.team) : t(($) => $.connected_apps.owner.personal)
  return (
    <span className="flex min-w-0 items-center gap-1.5 text-caption text-muted-foreground">
      <Icon size={12} aria-hidden className="flex-none" />
      <span className="flex-none">{label ?? owner}</span>
      {detail && (
        <TruncatedTooltip content={detail}>
          <span className="truncate">· {detail}</span>
        </TruncatedTooltip>
      )}
    </span>
  )
}

interface AppStatusLabelProps {
  status: AppAccountStatus
  /** Replaces the status's text, but not its icon. */
  label?: string
  detail?: string | undefined
}

/** An account's status as an icon and a text. */
export function AppStatusLabel({ status, label, detail }: AppStatusLabelProps) {
  const statusLabel = useAppStatusLabel()
  const text = [label ?? statusLabel(status), detail].filter(Boolean).join(' · ')
  return (
    <TruncatedTooltip content={text}>
      <span
        data-status={status}
        className={cn(
          'flex min-w-0 items-center gap-1.5 text-caption',
          status === 'needs_reconnecting' && 'text-warning',
          (status === 'requested' || status === 'not_connected') && 'text-muted-foreground',
        )}
      >
        <StatusMark status={status} />
        <span className="truncate">{text}</span>
      </span>
    </TruncatedTooltip>
  )
}

function StatusMark({ status }: { status: AppAccountStatus }) {
  if (status === 'needs_reconnecting') return <TriangleAlert size={12} aria-hidden className="flex-none" />
  if (status === 'requested') return <Clock size={12} aria-hidden className="flex-none" />
  return (
    <span
      aria-hidden
      className={cn(
        'mx-0.5 size-2 flex-none rounded-full',
        status === 'connected' ? 'bg-success' : 'border border-input',
      )}
    />
  )
}

interface AccountMenuProps {
  label: string
  onActivity: () => void
  onDisconnect: () => void
}

export function AccountMenu({ label, onActivity, onDisconnect }: AccountMenuProps) {
  const { t } = useT('settings')
  return (
    <DropdownMenu>
      <DropdownMenuTrigger render={<IconButton label={label} />}>
        <Ellipsis />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        <DropdownMenuItem onClick={onActivity}>
          <Activity />
          {t(($) => $.connected_apps.activity)}
        </DropdownMenuItem>
        <DropdownMenuSeparator />
        <DropdownMenuItem variant="destructive" onClick={onDisconnect}>
          <Unplug />
          {t(($) => $.connected_apps.disconnect)}
        </DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
