import type { QuickAction } from '@quorvel/core/api/endpoints/catalog.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useActiveQuickActions } from '@quorvel/core/quick-actions/quick-action-data.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { Zap } from 'lucide-react'
import { useState } from 'react'
import { ActionShortcutKeycaps } from '../../layout/keycaps/action-shortcut-keycaps.tsx'
import { QuickActionBlockedDialog } from './quick-action-blocked-dialog.tsx'
import { QuickActionTargetAvatar } from './quick-action-target.tsx'
import { useQuickActionRun } from './use-quick-action-run.ts'

interface QuickActionsMenuProps {
  issueId: string
  /** Called when an action is selected. `ran` resolves to whether its comment was posted, and never rejects. */
  onRun?: (action: QuickAction, ran: Promise<boolean>) => void
  /** The side on which the tooltip and the menu open. */
  side?: 'top' | 'bottom'
}

/** A button with a menu of quick actions for an issue. */
export function QuickActionsMenu({ issueId, onRun, side = 'bottom' }: QuickActionsMenuProps) {
  const { t } = useT('issues')
  const { actions } = useActiveQuickActions(useWorkspaceId())
  // The state is here and not in the menu, because the dialog stays open after the menu has closed.
  const [blocked, setBlocked] = useState<QuickAction | null>(null)
  const { run, running } = useQuickActionRun(issueId, setBlocked)
  if (actions.length === 0) return null

  const label = t(($) => $.detail.section_quick_actions)
  return (
    <>
      <DropdownMenu>
        <TooltipHint label={label} shortcut={<ActionShortcutKeycaps action="runIssueQuickAction" />} side={side}>
          <DropdownMenuTrigger
            render={<Button variant="ghost" size="icon-sm" aria-label={label} disabled={running} aria-busy={running} />}
          >
            {running ? <Spinner /> : <Zap />}
          </DropdownMenuTrigger>
        </TooltipHint>
        <DropdownMenuContent side={side} align="start" className="max-w-80 min-w-56">
          {actions.map((action) => (
            <DropdownMenuItem
              key={action.id}
              onClick={() => {
                const ran = run(action)
                onRun?.(action, ran)
              }}
            >
              <Zap />
              <span className="min-w-0 flex-1 truncate">{action.name}</span>
              <QuickActionTargetAvatar action={action} />
            </DropdownMenuItem>
          ))}
        </DropdownMenuContent>
      </DropdownMenu>
      <QuickActionBlockedDialog action={blocked} onClose={() => setBlocked(null)} />
    </>
  )
}
