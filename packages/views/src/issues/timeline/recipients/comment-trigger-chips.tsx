import { mentionLabelsByTarget } from '@quorvel/core/issues/timeline/comment-mentions.ts'
import type { BlockedTriggerOutcome, RecipientEntry } from '@quorvel/core/issues/timeline/recipients.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { AvatarGroup, AvatarGroupCount } from '@quorvel/ui/components/avatar-group.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Popover, PopoverContent, PopoverTitle, PopoverTrigger } from '@quorvel/ui/components/popover.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { OVERLAY_OWNER } from '@quorvel/ui/lib/context-menu-origin.ts'
import { ChevronDown, TriangleAlert, UsersRound } from 'lucide-react'
import { useState } from 'react'
import { blockedReasonLabel, blockedShortReasonLabel } from '../../../editor/extensions/mention/blocked-reason-label.ts'
import { useEditorOverlayOwner } from '../../../editor/host/overlay-owner.ts'
import { RecipientActionMenu, type ChangeRecipientAction } from './recipient-action-menu.tsx'
import { actionLabel, chipToneClass, stateLabel } from './recipient-texts.ts'
import { TriggerAgentAvatar } from './trigger-agent-avatar.tsx'

interface CommentTriggerChipsProps {
  /** Agents that receive the comment. */
  recipients: readonly RecipientEntry[]
  /** Mentioned agents and squads that can't start. */
  blocked?: readonly BlockedTriggerOutcome[]
  hasAllMembersMention?: boolean
  /** The text to be sent, which contains the names of blocked agents. */
  draftContent?: string
  onActionChange: ChangeRecipientAction
}

const noneBlocked: readonly BlockedTriggerOutcome[] = []
const fadeIn = 'animate-in duration-150 fade-in motion-reduce:animate-none'
const chip = cn('max-w-full min-w-0 shrink gap-1.5 font-normal', fadeIn)

/** Shows which agents receive a comment and what it does to their runs. */
export function CommentTriggerChips({
  recipients,
  blocked = noneBlocked,
  hasAllMembersMention = false,
  draftContent = '',
  onActionChange,
}: CommentTriggerChipsProps) {
  const { t } = useT('issues')
  const [first] = recipients
  const recipientChip =
    first &&
    (recipients.length === 1 ? (
      <SingleRecipientChip recipient={first} onActionChange={onActionChange} />
    ) : (
      <MultiRecipientChip recipients={recipients} onActionChange={onActionChange} />
    ))
  if (blocked.length === 0 && !hasAllMembersMention) return recipientChip
  const names = blocked.length > 0 ? mentionLabelsByTarget(draftContent) : undefined
  return (
    <div className="flex min-w-0 flex-wrap items-center justify-end gap-x-2 gap-y-1">
      {hasAllMembersMention && (
        <span className={cn('flex items-center gap-1.5 text-caption text-muted-foreground', fadeIn)}>
          <UsersRound size={14} aria-hidden />
          {t(($) => $.comment.all_members_notice)}
        </span>
      )}
      {recipientChip}
      {blocked.map((outcome) => {
        const target = `${outcome.target_type}:${outcome.target_id}`
        return <BlockedTriggerChip key={target} outcome={outcome} name={names?.get(target)} />
      })}
    </div>
  )
}

function BlockedTriggerChip({ outcome, name }: { outcome: BlockedTriggerOutcome; name: string | undefined }) {
  const { t } = useT('issues')
  const reason = blockedShortReasonLabel(outcome.reason_code, t)
  return (
    <TooltipHint label={blockedReasonLabel(outcome.reason_code, t)}>
      <span
        role="img"
        aria-label={name ? t(($) => $.comment.trigger_blocked_chip_aria, { name, reason }) : reason}
        className={cn('flex min-w-0 items-center gap-1 text-caption text-destructive', fadeIn)}
      >
        <TriangleAlert size={14} className="flex-none" />
        <span className="truncate">{name ? `${name} · ${reason}` : reason}</span>
      </span>
    </TooltipHint>
  )
}

interface SingleRecipientChipProps {
  recipient: RecipientEntry
  onActionChange: ChangeRecipientAction
}

function SingleRecipientChip({ recipient, onActionChange }: SingleRecipientChipProps) {
  const { t } = useT('issues')
  const { agent, action } = recipient
  const state = actionLabel(action, recipient, t)
  return (
    <RecipientActionMenu
      recipient={recipient}
      onActionChange={onActionChange}
      trigger={
        <Button
          variant="ghost"
          size="xs"
          aria-label={t(($) => $.comment.trigger_chip_aria, { name: agent.name, state })}
          className={cn(chip, chipToneClass(action))}
        >
          <TriggerAgentAvatar agent={agent} suppressed={action === 'skip'} />
          <span className="truncate">
            <span className={cn((action === 'start' || action === 'after_run') && 'text-foreground')}>
              {agent.name}
            </span>
            <span aria-hidden> · </span>
            {state}
          </span>
          <ChevronDown size={12} className="flex-none" />
        </Button>
      }
    />
  )
}

const MAX_STACK_HEADS = 3

interface MultiRecipientChipProps {
  recipients: readonly RecipientEntry[]
  onActionChange: ChangeRecipientAction
}

function MultiRecipientChip({ recipients, onActionChange }: MultiRecipientChipProps) {
  const { t } = useT('issues')
  const owner = useEditorOverlayOwner()
  const [isOpen, setOpen] = useState(false)
  const has = (action: RecipientEntry['action']) => recipients.some((recipient) => recipient.action === action)
  const count = recipients.filter(({ action }) => action !== 'skip').length
  const more = recipients.length - MAX_STACK_HEADS
  return (
    <Popover open={isOpen} onOpenChange={setOpen}>
      <TooltipHint label={!isOpen && t(($) => $.comment.trigger_click_to_manage)}>
        <PopoverTrigger
          render={
            <Button
              variant="ghost"
              size="xs"
              className={cn(chip, chipToneClass(has('restart') ? 'restart' : has('steer') ? 'steer' : 'start'))}
            >
              <AvatarGroup className="flex-none [--avatar-ring:var(--surface)]">
                {recipients.slice(0, MAX_STACK_HEADS).map(({ agent, action }) => (
                  <TriggerAgentAvatar
                    key={agent.id}
                    agent={agent}
                    suppressed={action === 'skip'}
                    showStatusDot={false}
                  />
                ))}
                {more > 0 && <AvatarGroupCount className="size-4 text-[9px]">+{more}</AvatarGroupCount>}
              </AvatarGroup>
              <span className="truncate">
                {count === 0
                  ? t(($) => $.comment.trigger_none_will_trigger)
                  : t(($) => $.comment.recipient_count, { count })}
              </span>
            </Button>
          }
        />
      </TooltipHint>
      <PopoverContent side="top" align="end" className="w-88 gap-1 p-2" {...{ [OVERLAY_OWNER]: owner }}>
        <PopoverTitle className="px-1 py-1 text-label">{t(($) => $.comment.trigger_preview_title)}</PopoverTitle>
        {recipients.map((recipient) => {
          const { agent, action } = recipient
          const label = actionLabel(action, recipient, t)
          const state = stateLabel(recipient, t)
          return (
            <div key={agent.id} className="flex min-h-8 items-center gap-2 px-1">
              <TriggerAgentAvatar agent={agent} suppressed={action === 'skip'} />
              <span className="min-w-0 truncate text-label font-normal">
                {agent.name}
                {state && <span className="text-muted-foreground"> · {state}</span>}
              </span>
              <RecipientActionMenu
                recipient={recipient}
                onActionChange={onActionChange}
                trigger={
                  <Button
                    variant="ghost"
                    size="xs"
                    aria-label={t(($) => $.comment.trigger_chip_aria, { name: agent.name, state: label })}
                    className={cn('ml-auto font-normal', chipToneClass(action))}
                  >
                    {label}
                    <ChevronDown size={12} />
                  </Button>
                }
              />
            </div>
          )
        })}
      </PopoverContent>
    </Popover>
  )
}
