import { useAgentPresenceDetail } from '@quorvel/core/agents/use-agent-presence.ts'
import type { RecipientAction, RecipientEntry } from '@quorvel/core/issues/timeline/recipients.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { OVERLAY_OWNER } from '@quorvel/ui/lib/context-menu-origin.ts'
import { Fragment, type ReactElement } from 'react'
import { useEditorOverlayOwner } from '../../../editor/host/overlay-owner.ts'
import { actionDescription, actionLabel, sourceLabel, stateLabel } from './recipient-texts.ts'
import { TriggerAgentAvatar } from './trigger-agent-avatar.tsx'

export type ChangeRecipientAction = (agentId: string, action: RecipientAction) => void

interface RecipientActionMenuProps {
  recipient: RecipientEntry
  onActionChange: ChangeRecipientAction
  /** The button that opens the menu. */
  trigger: ReactElement
}

export function RecipientActionMenu({ recipient, onActionChange, trigger }: RecipientActionMenuProps) {
  const owner = useEditorOverlayOwner()
  return (
    <DropdownMenu>
      <DropdownMenuTrigger render={trigger} />
      <DropdownMenuContent side="top" className="w-72" {...{ [OVERLAY_OWNER]: owner }}>
        <MenuRows recipient={recipient} onActionChange={onActionChange} />
      </DropdownMenuContent>
    </DropdownMenu>
  )
}

function MenuRows({ recipient, onActionChange }: Omit<RecipientActionMenuProps, 'trigger'>) {
  const { t } = useT('issues')
  const { agent, action: chosen, actions } = recipient
  const presenceLine = useTriggerPresenceLine(agent.id)
  return (
    <>
      <div className="flex items-center gap-2 px-2 py-1.5">
        <TriggerAgentAvatar agent={agent} suppressed={false} />
        <span className="truncate text-label">{agent.name}</span>
        <span className="ml-auto flex-none text-caption text-muted-foreground">
          {stateLabel(recipient, t) ?? sourceLabel(recipient, t)}
        </span>
      </div>
      <DropdownMenuRadioGroup
        value={chosen}
        onValueChange={(action: RecipientAction) => onActionChange(agent.id, action)}
      >
        {actions.map((action) => {
          const description = actionDescription(action, recipient, t) ?? (action === 'start' ? presenceLine : undefined)
          return (
            <Fragment key={action}>
              {action === 'skip' && <DropdownMenuSeparator />}
              <DropdownMenuRadioItem value={action} className="h-auto min-h-8 py-1.5">
                <span className="flex min-w-0 flex-col">
                  {actionLabel(action, recipient, t)}
                  {description && (
                    <span className="text-caption whitespace-normal text-muted-foreground">{description}</span>
                  )}
                </span>
              </DropdownMenuRadioItem>
            </Fragment>
          )
        })}
      </DropdownMenuRadioGroup>
    </>
  )
}

/** Returns a text that says whether an idle agent will start now or when it is online again. */
function useTriggerPresenceLine(agentId: string): string | undefined {
  const { t } = useT('issues')
  const presence = useAgentPresenceDetail(useWorkspaceId(), agentId)
  if (presence === 'loading') return undefined
  return presence.availability === 'online' || presence.availability === 'unstable'
    ? t(($) => $.comment.trigger_starts_now)
    : t(($) => $.comment.trigger_starts_when_online)
}
