import type { QuickAction } from '@quorvel/core/api/endpoints/catalog.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { Zap } from 'lucide-react'
import { QuickActionTargetAvatar } from './quick-action-target.tsx'
import { useQuickActionRun } from './use-quick-action-run.ts'

interface QuickActionRowProps {
  action: QuickAction
  issueId: string
  onBlocked: (action: QuickAction) => void
}

export const sidebarRowClass =
  'flex h-8 w-full items-center gap-2 rounded-sm px-2 text-left text-label font-normal hover:bg-surface-hover'

export function QuickActionRow({ action, issueId, onBlocked }: QuickActionRowProps) {
  const { t } = useT('issues')
  const { run, running } = useQuickActionRun(issueId, onBlocked)
  const { name, description, target_name: target } = action
  const hint = (
    <span className="flex max-w-64 flex-col">
      <span className="font-medium">{name}</span>
      {description && <span>{description}</span>}
      {target && <span>{t(($) => $.detail.quick_action_runs_as, { name: target })}</span>}
    </span>
  )
  return (
    <TooltipHint label={hint} side="left">
      <button
        type="button"
        disabled={running}
        aria-busy={running}
        className={sidebarRowClass}
        onClick={() => void run(action)}
      >
        {running ? (
          <Spinner className="size-3.5 flex-none" />
        ) : (
          <Zap size={14} aria-hidden className="flex-none text-muted-foreground" />
        )}
        <span className="min-w-0 flex-1 truncate">{name}</span>
        <QuickActionTargetAvatar action={action} />
      </button>
    </TooltipHint>
  )
}
