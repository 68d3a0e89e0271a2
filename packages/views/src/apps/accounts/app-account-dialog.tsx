import type { AppCall, AppScope } from '@quorvel/core/api/endpoints/connected-apps.ts'
import { appActivityOptions } from '@quorvel/core/connected-apps/queries.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useTimeAgo } from '@quorvel/core/lib/use-time-ago.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { Dialog, DialogContent, DialogHeader, DialogTitle } from '@quorvel/ui/components/dialog.tsx'
import { useQuery } from '@tanstack/react-query'

interface AccountProps {
  scope: AppScope
  slug: string
}

/** A dialog that lists the calls that agents have made with a connected account. */
export function AppAccountDialog({ scope, slug, name, onClose }: AccountProps & { name: string; onClose: () => void }) {
  const { t } = useT('settings')
  return (
    <Dialog open onOpenChange={(open) => !open && onClose()}>
      <DialogContent className="sm:max-w-lg">
        <DialogHeader>
          <DialogTitle>
            {scope === 'team'
              ? t(($) => $.connected_apps.detail.team_title, { app: name })
              : t(($) => $.connected_apps.detail.personal_title, { app: name })}
          </DialogTitle>
        </DialogHeader>
        <ActivityList scope={scope} slug={slug} />
      </DialogContent>
    </Dialog>
  )
}

const namedOutcomes = ['ok', 'error', 'blocked', 'pending', 'approved', 'rejected', 'rate_limited']

export const isFailedCall = ({ outcome }: Pick<AppCall, 'outcome'>): boolean =>
  outcome === 'error' || outcome === 'blocked'

export function ActivityList({ scope, slug }: AccountProps) {
  const { t } = useT('settings')
  const timeAgo = useTimeAgo()
  const { data: calls, isLoadingError } = useQuery(appActivityOptions(useWorkspaceId(), slug, scope))
  if (isLoadingError)
    return (
      <p role="alert" className="text-destructive">
        {t(($) => $.connected_apps.detail.activity_failed)}
      </p>
    )
  if (!calls) return <p className="text-muted-foreground">{t(($) => $.connected_apps.loading)}</p>
  if (calls.length === 0)
    return <p className="text-muted-foreground">{t(($) => $.connected_apps.detail.activity_empty)}</p>
  return (
    <ul className="max-h-80 overflow-y-auto rounded-card border border-surface-border divided">
      {calls.map((call) => (
        <li key={call.id} className="flex min-h-9 items-center gap-3 px-3 py-1.5 text-caption">
          <span className="min-w-0 flex-1 truncate font-mono">{call.tool_slug}</span>
          <span className={cn('flex-none', isFailedCall(call) ? 'text-destructive' : 'text-muted-foreground')}>
            {namedOutcomes.includes(call.outcome) ? t(($) => $.connected_apps.outcomes[call.outcome]) : call.outcome}
          </span>
          <span className="w-28 flex-none truncate text-right text-faint-foreground">{timeAgo(call.created_at)}</span>
        </li>
      ))}
    </ul>
  )
}
