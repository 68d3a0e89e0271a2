import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useActiveQuickActions } from '@quorvel/core/quick-actions/quick-action-data.ts'
import type { MenuPrimitives } from '@quorvel/ui/components/dropdown-menu.tsx'
import { Zap } from 'lucide-react'
import { useQuickActionRunner } from './use-quick-action-run.ts'

interface QuickActionsSubProps {
  issueId: string
  /** The menu components to render the items with. */
  primitives: MenuPrimitives
}

/** A submenu with the quick actions for an issue. */
export function QuickActionsSub({ issueId, primitives: { Sub, SubTrigger, SubContent, Item } }: QuickActionsSubProps) {
  const { t } = useT('issues')
  const { actions } = useActiveQuickActions(useWorkspaceId())
  const run = useQuickActionRunner(issueId)
  if (actions.length === 0) return null
  return (
    <Sub>
      <SubTrigger>
        <Zap />
        {t(($) => $.actions.quick_actions)}
      </SubTrigger>
      <SubContent className="max-w-80">
        {actions.map((action) => (
          <Item key={action.id} onClick={() => void run(action)}>
            <span className="min-w-0 flex-1 truncate">{action.name}</span>
            {action.target_name && (
              <span className="max-w-28 truncate text-caption text-muted-foreground">{action.target_name}</span>
            )}
          </Item>
        ))}
      </SubContent>
    </Sub>
  )
}
