import { isAdminRole } from '@quorvel/core/agents/permissions.ts'
import { workspaceSystemWakeupsOptions } from '@quorvel/core/issue-wakeups/wakeup-lists.ts'
import { useUpdateWorkspaceSystemWakeup } from '@quorvel/core/issue-wakeups/wakeup-mutations.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { WorkspaceSystemWakeup } from '@quorvel/core/types/wakeup.ts'
import { useCurrentMember } from '@quorvel/core/workspace/members.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogHeader,
  DialogTitle,
  DialogTrigger,
} from '@quorvel/ui/components/dialog.tsx'
import { Label } from '@quorvel/ui/components/label.tsx'
import { Switch } from '@quorvel/ui/components/switch.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { useQuery } from '@tanstack/react-query'
import { ArrowRight, ListChecks, Pencil } from 'lucide-react'
import { useId, useState } from 'react'
import { toast } from 'sonner'
import { InstructionForm } from '../rule/instruction-form.tsx'

interface SystemWakeupDefaultsProps {
  /** Called to filter the list by issues that override the default. */
  onShowCustomized: () => void
}

/** The workspace's default for the built-in sub-issue rule. */
export function SystemWakeupDefaults({ onShowCustomized }: SystemWakeupDefaultsProps) {
  const { t } = useT('autopilots')
  const ws = useWorkspaceId()
  const canManage = isAdminRole(useCurrentMember(ws).role)
  const { data: rules, isError } = useQuery(workspaceSystemWakeupsOptions(ws))
  const { isPending, mutateAsync: update } = useUpdateWorkspaceSystemWakeup(ws)
  const [titleId, switchId] = [useId(), useId()]
  const rule = rules?.find((one) => one.rule === 'child_done')
  if (isError && !rules)
    return (
      <p role="alert" className="px-4 py-2 text-label font-normal text-destructive">
        {t(($) => $.wakeups.defaults.load_error)}
      </p>
    )
  if (!rule) return null

  const toggle = (enabled: boolean) =>
    void update({ rule: rule.rule, enabled }).catch(() => toast.error(t(($) => $.wakeups.defaults.save_error)))
  return (
    <section
      aria-labelledby={titleId}
      aria-busy={isPending}
      className="mx-4 mt-2 flex flex-wrap items-center gap-x-3 gap-y-2 rounded-card border border-surface-border px-3 py-2"
    >
      <ListChecks size={16} aria-hidden className="flex-none text-muted-foreground" />
      <div className="min-w-48 flex-1">
        <h2 id={titleId} className="flex items-center gap-2 text-label">
          {t(($) => $.wakeups.defaults.title)}
          <Badge variant="secondary">{t(($) => $.wakeups.defaults.badge)}</Badge>
        </h2>
        <p className="text-caption text-muted-foreground">
          {t(($) => $.wakeups.defaults.description)}{' '}
          {rule.customized > 0 && (
            <button
              type="button"
              onClick={onShowCustomized}
              className="inline-flex items-center gap-1 text-brand underline-offset-3 hover:underline"
            >
              {t(($) => $.wakeups.defaults.customized, { count: rule.customized })}
              <ArrowRight size={12} aria-hidden />
            </button>
          )}
        </p>
      </div>
      <InstructionDialog rule={rule} canManage={canManage} />
      <TooltipHint label={canManage ? undefined : t(($) => $.wakeups.defaults.admin_only)}>
        <span className="flex items-center gap-2">
          <Label htmlFor={switchId} className="font-normal">
            {t(($) => $.wakeups.defaults.enabled)}
          </Label>
          <Switch
            id={switchId}
            size="sm"
            checked={rule.enabled}
            disabled={!canManage || isPending}
            onCheckedChange={toggle}
          />
        </span>
      </TooltipHint>
    </section>
  )
}

interface InstructionDialogProps {
  rule: WorkspaceSystemWakeup
  canManage: boolean
}

function InstructionDialog({ rule, canManage }: InstructionDialogProps) {
  const { t } = useT('autopilots')
  const [open, setOpen] = useState(false)
  const { mutateAsync } = useUpdateWorkspaceSystemWakeup(useWorkspaceId())
  const label = t(($) => $.wakeups.defaults.instruction)
  return (
    <Dialog open={open} onOpenChange={setOpen}>
      <DialogTrigger
        render={
          <Button variant="ghost" size="sm">
            <Pencil />
            {canManage ? t(($) => $.wakeups.defaults.edit_instruction) : t(($) => $.wakeups.defaults.view_instruction)}
          </Button>
        }
      />
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{label}</DialogTitle>
          <DialogDescription>
            {canManage ? t(($) => $.wakeups.defaults.instruction_hint) : t(($) => $.wakeups.defaults.admin_only)}
          </DialogDescription>
        </DialogHeader>
        <InstructionForm
          ruleId={rule.rule}
          initial={rule.instruction}
          rows={4}
          allowEmpty
          readOnly={!canManage}
          placeholder={t(($) => $.wakeups.defaults.instruction_placeholder)}
          texts={{
            label,
            cancel: t(($) => $.wakeups.cancel),
            save: t(($) => $.wakeups.defaults.save),
            saving: t(($) => $.wakeups.defaults.saving),
            invalid: t(($) => $.wakeups.defaults.instruction_invalid),
          }}
          onSave={(instruction) => mutateAsync({ rule: rule.rule, instruction })}
          failureText={() => t(($) => $.wakeups.defaults.save_error)}
          onSaved={() => setOpen(false)}
          onCancel={() => setOpen(false)}
        >
          {rule.builtin_instruction && (
            <section className="flex flex-col gap-1 rounded-md bg-muted/50 p-3 text-label font-normal">
              <h3 className="text-caption font-medium text-muted-foreground">{t(($) => $.wakeups.defaults.builtin)}</h3>
              <p className="max-h-40 overflow-y-auto wrap-anywhere whitespace-pre-wrap">{rule.builtin_instruction}</p>
            </section>
          )}
        </InstructionForm>
      </DialogContent>
    </Dialog>
  )
}
