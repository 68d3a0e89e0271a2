import { issueSystemWakeupsOptions } from '@quorvel/core/issue-wakeups/wakeup-lists.ts'
import { useUpdateIssueSystemWakeup } from '@quorvel/core/issue-wakeups/wakeup-mutations.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import type { SystemWakeup } from '@quorvel/core/types/wakeup.ts'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Label } from '@quorvel/ui/components/label.tsx'
import { Popover, PopoverContent, PopoverTitle, PopoverTrigger } from '@quorvel/ui/components/popover.tsx'
import { Switch } from '@quorvel/ui/components/switch.tsx'
import { TruncatedTooltip } from '@quorvel/ui/components/truncated-tooltip.tsx'
import { useQuery, useQueryClient } from '@tanstack/react-query'
import { Bell, BellOff, Pencil } from 'lucide-react'
import { useId, useState } from 'react'
import { toast } from 'sonner'
import { AppLink } from '../../navigation/app-link.tsx'
import { InstructionForm } from '../rule/instruction-form.tsx'
import { useWakeupText } from '../use-wakeup-text.ts'
import { wakeupsHref } from '../wakeups-tab.ts'
import { SystemBadge } from './system-badge.tsx'

interface SystemWakeupChipsProps {
  workspaceId: string
  issueId: string
}

/** The built-in rules of one issue. */
export function SystemWakeupChips({ workspaceId, issueId }: SystemWakeupChipsProps) {
  const { data: rules = [] } = useQuery(issueSystemWakeupsOptions(workspaceId, issueId))
  return rules.map((rule) => (
    <SystemWakeupChip key={rule.rule} rule={rule} workspaceId={workspaceId} issueId={issueId} />
  ))
}

function useSystemWakeupText(rule: SystemWakeup) {
  const { t } = useT('issues')
  const { pausedReason } = useWakeupText()
  const { enabled, staged, stage, paused_reason, blocked, target } = rule
  return {
    title:
      staged && typeof stage === 'number'
        ? t(($) => $.wakeups.system.title_stage, { stage })
        : t(($) => $.wakeups.system.title_all),
    paused:
      paused_reason &&
      t(($) => $.wakeups.system.paused, { reason: pausedReason({ paused_reason, fire_count: 0 }) ?? '' }),
    blocked:
      enabled &&
      !paused_reason &&
      (blocked === 'backlog'
        ? t(($) => $.wakeups.system.blocked_backlog)
        : blocked === 'no_assignee' && t(($) => $.wakeups.system.blocked_none)),
    chip: !enabled
      ? t(($) => $.wakeups.system.chip_off)
      : !target
        ? t(($) => $.wakeups.system.chip_assignee)
        : target.type === 'member'
          ? t(($) => $.wakeups.system.chip_notify, { name: target.name })
          : t(($) => $.wakeups.system.chip_wake, { name: target.name }),
  }
}

function SystemWakeupChip({ rule, workspaceId, issueId }: SystemWakeupChipsProps & { rule: SystemWakeup }) {
  const { t } = useT('issues')
  const text = useSystemWakeupText(rule)
  const paths = useWorkspacePaths()
  const client = useQueryClient()
  const { isPending, mutateAsync: update } = useUpdateIssueSystemWakeup(workspaceId, issueId)
  const switchId = useId()
  const { enabled, target, total, remaining, waiting } = rule
  /** The request contains both fields, and no event tells when somebody else has changed the other one. */
  const save = async (change: Partial<Pick<SystemWakeup, 'enabled' | 'instruction'>>) => {
    const rules = await client.fetchQuery({ ...issueSystemWakeupsOptions(workspaceId, issueId), staleTime: 0 })
    const current = rules.find((one) => one.rule === rule.rule) ?? rule
    await update({ rule: rule.rule, enabled: current.enabled, instruction: current.instruction, ...change })
  }
  const toggle = (isOn: boolean) =>
    void save({ enabled: isOn }).catch(() => toast.error(t(($) => $.wakeups.system.save_error)))
  const facts = [
    [
      t(($) => $.wakeups.system.target_title),
      target
        ? t(($) => $.wakeups.system.target_current, { name: target.name })
        : t(($) => $.wakeups.system.target_none),
    ],
    [
      t(($) => $.wakeups.system.progress_title),
      [
        t(($) => $.wakeups.system.progress, { done: total - remaining, total }),
        ...(waiting.length > 0 ? [t(($) => $.wakeups.system.waiting_on, { ids: waiting.join(', ') })] : []),
      ].join(' · '),
    ],
    [t(($) => $.wakeups.system.skip_title), t(($) => $.wakeups.system.skip)],
    [t(($) => $.wakeups.source_title), t(($) => $.wakeups.system.source)],
  ]
  const Icon = enabled ? Bell : BellOff
  return (
    <Popover>
      <PopoverTrigger
        aria-busy={isPending}
        className={cn(
          'inline-flex h-5.5 max-w-56 min-w-0 items-center gap-1 rounded-full border border-border px-2 text-caption',
          'hover:bg-accent data-popup-open:bg-accent',
          text.paused ? 'text-warning' : enabled ? 'text-muted-foreground' : 'text-faint-foreground',
        )}
      >
        <Icon size={12} aria-hidden className="flex-none" />
        <span className="truncate">{text.chip}</span>
      </PopoverTrigger>
      <PopoverContent align="start" className="w-84 overflow-y-auto">
        <div className="flex flex-col gap-1">
          <div className="flex items-center gap-2">
            <PopoverTitle>{text.title}</PopoverTitle>
            <SystemBadge />
          </div>
          {text.paused && <p className="text-caption text-warning">{text.paused}</p>}
          {text.blocked && <p className="text-caption text-muted-foreground">{text.blocked}</p>}
        </div>
        <dl className="grid grid-cols-[auto_minmax(0,1fr)] gap-x-3 gap-y-1 text-caption">
          {facts.map(([label, value]) => (
            <div key={label} className="contents">
              <dt className="text-muted-foreground">{label}</dt>
              <dd className="wrap-anywhere">{value}</dd>
            </div>
          ))}
        </dl>
        <InstructionEditor
          issueId={issueId}
          rule={rule}
          pending={isPending}
          onSave={(instruction) => save({ instruction })}
        />
        <div className="flex flex-col gap-1.5 border-t border-border pt-3">
          <div className="flex items-center justify-between gap-3">
            <Label htmlFor={switchId}>{t(($) => $.wakeups.system.enable)}</Label>
            <Switch
              id={switchId}
              size="sm"
              checked={enabled}
              disabled={isPending}
              aria-label={t(($) => $.wakeups.system.toggle)}
              onCheckedChange={toggle}
            />
          </div>
          <p className="text-caption text-muted-foreground">
            {rule.workspace_default ? t(($) => $.wakeups.system.default_on) : t(($) => $.wakeups.system.default_off)}{' '}
            <AppLink href={wakeupsHref(paths.autopilots())} className="text-brand underline underline-offset-3">
              {t(($) => $.wakeups.system.default_change)}
            </AppLink>
          </p>
        </div>
      </PopoverContent>
    </Popover>
  )
}

interface InstructionEditorProps {
  issueId: string
  rule: SystemWakeup
  pending: boolean
  onSave: (instruction: string) => Promise<unknown>
}

function InstructionEditor({ issueId, rule, pending, onSave }: InstructionEditorProps) {
  const { t } = useT('issues')
  const { instruction, default_instruction } = rule
  const [isEditing, setIsEditing] = useState(false)
  const label = t(($) => $.wakeups.system.instruction)
  if (isEditing)
    return (
      <InstructionForm
        ruleId={`${issueId}/${rule.rule}`}
        initial={instruction}
        rows={5}
        allowEmpty
        placeholder={default_instruction || t(($) => $.wakeups.system.instruction_placeholder)}
        texts={{
          label,
          cancel: t(($) => $.wakeups.instruction_cancel),
          save: t(($) => $.wakeups.instruction_save),
          saving: t(($) => $.wakeups.instruction_saving),
          invalid: t(($) => $.wakeups.system.instruction_invalid),
        }}
        onSave={onSave}
        failureText={() => t(($) => $.wakeups.system.save_error)}
        onSaved={() => setIsEditing(false)}
        onCancel={() => setIsEditing(false)}
      />
    )
  return (
    <section className="flex flex-col gap-1 text-label font-normal">
      <div className="flex items-center justify-between gap-2">
        <h3 className="text-caption font-medium text-muted-foreground">{label}</h3>
        <IconButton
          size="icon-xs"
          label={t(($) => $.wakeups.system.instruction_edit)}
          disabled={pending}
          onClick={() => setIsEditing(true)}
        >
          <Pencil />
        </IconButton>
      </div>
      {instruction ? (
        <p className="wrap-anywhere whitespace-pre-wrap">{instruction}</p>
      ) : (
        <>
          <span className="text-caption text-muted-foreground">{t(($) => $.wakeups.system.instruction_default)}</span>
          <TruncatedTooltip content={default_instruction}>
            <p className="line-clamp-4 text-muted-foreground">{default_instruction}</p>
          </TruncatedTooltip>
        </>
      )}
    </section>
  )
}
