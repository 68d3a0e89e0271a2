/*
 * Shows which issues lose their status when a workflow is switched or edited, and collects a
 * replacement for each such status. The server's plan provides the affected statuses with
 * suggestions, from which `useSuggestedMapping` builds the initial selection. Each select changes
 * one entry, and confirming passes the whole mapping to the caller, who does the saving and
 * controls `open` and `pending`. A plan or list of target statuses with different content discards
 * the selection and starts again from the suggestions.
 */
import type { WorkflowMappingPlan } from '@quorvel/core/api/endpoints/workflows.ts'
import { useStatusLabel } from '@quorvel/core/issue-statuses/use-status-label.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@quorvel/ui/components/dialog.tsx'
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '@quorvel/ui/components/select.tsx'
import { ArrowRight, Check } from 'lucide-react'
import { useState } from 'react'
import { StatusName } from '../issues/glyphs/status-name.tsx'

/** The reason for the dialog: a project switches to another workflow, or columns are removed from a workflow. */
export type WorkflowMappingVariant =
  | { kind: 'switch'; projectName: string; workflowName: string }
  | { kind: 'edit'; workflowName: string }

export interface WorkflowMappingDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  variant: WorkflowMappingVariant
  /** The server's plan, with the issues that need a new status. Null if there is none yet. */
  plan: WorkflowMappingPlan | null
  /** The statuses of the new workflow, in its order. */
  targetKeys: readonly string[]
  /** Whether the change is being saved. */
  pending: boolean
  /**
   * Gets the new status for each old one, such as `{ review: 'done' }`. The mapping is empty if no
   * status needs a replacement.
   */
  onConfirm: (mapping: Record<string, string>) => void
}

/**
 * Adds up issues, not statuses: two rows with 2 and 3 issues give 5. No rows give 0.
 */
const countIssues = (rows: readonly { issue_count: number }[]) =>
  rows.reduce((sum, { issue_count }) => sum + issue_count, 0)

/**
 * Builds one entry for each status that needs a replacement, or an empty mapping while there is no
 * plan.
 */
function suggestedMapping(plan: WorkflowMappingPlan | null, targetKeys: readonly string[]): Record<string, string> {
  const destinationOf = (suggested: string) => (targetKeys.includes(suggested) ? suggested : (targetKeys[0] ?? ''))
  return Object.fromEntries(
    (plan?.required ?? []).map(({ status_key, suggested_status_key }) => [
      status_key,
      destinationOf(suggested_status_key),
    ]),
  )
}

/** Asks which status issues should get if the new workflow doesn't have their current one. */
export function WorkflowMappingDialog({
  open,
  onOpenChange,
  variant,
  plan,
  targetKeys,
  pending,
  onConfirm,
}: WorkflowMappingDialogProps) {
  const { t } = useT('issues')
  const labelOf = useStatusLabel(useWorkspaceId())
  // `setMapping` replaces the whole mapping, so a change to one status has to copy the other
  // entries.
  const [mapping, setMapping] = useSuggestedMapping(plan, targetKeys)

  // Both lists are empty while there is no plan, so the counts below are 0.
  const [required, unchanged] = [plan?.required ?? [], plan?.unchanged ?? []]
  const [moving, staying] = [countIssues(required), countIssues(unchanged)]
  // Needs the explicit check for null: `every` is true for an empty list, so a missing plan would
  // otherwise count as complete. An empty string counts as no choice. A plan that requires nothing
  // can be confirmed at once.
  const isComplete = plan !== null && required.every(({ status_key }) => mapping[status_key])
  // Kept in a constant that TypeScript can follow: where it is true, `variant` is known to have a
  // `projectName`.
  const isSwitch = variant.kind === 'switch'
  const workflow = variant.workflowName
  // An edit always shows the count, even if it is 0. A switch shows it only if issues get a new
  // status: 5 moving issues use the label with the count, none use the plain one.
  const confirmLabel = () => {
    if (!isSwitch) return t(($) => $.workflows.mapping.confirm_save_count, { count: moving })
    if (moving > 0) return t(($) => $.workflows.mapping.confirm_count, { count: moving })
    return t(($) => $.workflows.mapping.confirm_plain)
  }
  // While a save is pending, the selects and Cancel are disabled, so the mapping on screen remains
  // the one that was confirmed. The line about unchanged issues also appears when nothing needs a
  // replacement, so the dialog always says what happens to the issues.
  return (
    <Dialog open={open} isBusy={pending} onOpenChange={onOpenChange}>
      <DialogContent className="sm:max-w-lg">
        <DialogHeader>
          <DialogTitle>
            {isSwitch
              ? t(($) => $.workflows.mapping.switch_title, { project: variant.projectName, workflow })
              : t(($) => $.workflows.mapping.edit_title, { workflow })}
          </DialogTitle>
          <DialogDescription>
            {isSwitch
              ? t(($) => $.workflows.mapping.switch_description, {
                  project: variant.projectName,
                  workflow,
                  count: plan?.total_issues ?? 0,
                })
              : t(($) => $.workflows.mapping.edit_description)}
          </DialogDescription>
        </DialogHeader>
        {required.length > 0 && (
          <div className="flex flex-col gap-2">
            <h3 className="text-label">{t(($) => $.workflows.mapping.needs_mapping, { count: moving })}</h3>
            {required.map(({ status_key: key, issue_count: count }) => (
              <div key={key} className="grid grid-cols-[1fr_auto_1fr] items-center gap-2 text-label font-normal">
                <span className="flex min-w-0 items-center gap-2">
                  <StatusName status={key} />
                  <span className="flex-none text-caption whitespace-nowrap text-faint-foreground tabular-nums">
                    {t(($) => $.workflows.mapping.issues, { count })}
                  </span>
                </span>
                <ArrowRight size={14} aria-hidden className="text-muted-foreground" />
                <DestinationSelect
                  label={labelOf(key)}
                  value={mapping[key] ?? ''}
                  targetKeys={targetKeys}
                  disabled={pending}
                  onChange={(target) => setMapping({ ...mapping, [key]: target })}
                />
              </div>
            ))}
          </div>
        )}
        {(staying > 0 || required.length === 0) && (
          <p className="flex items-start gap-2 text-label font-normal">
            <Check size={14} className="mt-0.5 flex-none text-muted-foreground" />
            {staying > 0
              ? t(($) => $.workflows.mapping.unchanged, {
                  count: staying,
                  statuses: unchanged
                    .map(({ status_key }) => labelOf(status_key))
                    .join(t(($) => $.workflows.list_separator)),
                })
              : t(($) => $.workflows.mapping.nothing_moves)}
          </p>
        )}
        <p className="text-caption text-muted-foreground">
          {isSwitch ? t(($) => $.workflows.mapping.switch_note) : t(($) => $.workflows.mapping.no_handoff)}
        </p>
        <DialogFooter>
          <Button variant="outline" disabled={pending} onClick={() => onOpenChange(false)}>
            {t(($) => $.workflows.mapping.cancel)}
          </Button>
          <Button loading={pending} disabled={!isComplete} onClick={() => onConfirm(mapping)}>
            {confirmLabel()}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}

/** State of the user's selection. Starts with the server's suggestions, and is reset if the plan changes. */
function useSuggestedMapping(plan: WorkflowMappingPlan | null, targetKeys: readonly string[]) {
  // Compares by content, not by identity. A plan that is loaded again with the same values keeps
  // the user's choices, although it is a new object. A different issue count or another order of
  // the targets is a change and resets them.
  const basis = JSON.stringify([plan, targetKeys])
  // The initial mapping is computed only on the first render. The basis is stored with it to tell
  // later which plan it belongs to.
  const [held, setHeld] = useState(() => ({ basis, mapping: suggestedMapping(plan, targetKeys) }))
  // Replaces an outdated mapping in the same render, so choices for an earlier plan are never
  // returned together with a new one.
  const current = held.basis === basis ? held : { basis, mapping: suggestedMapping(plan, targetKeys) }
  // Setting state during rendering makes React render again right away. That ends after one round,
  // because the stored basis then matches and `current` is `held` itself.
  if (current !== held) setHeld(current)
  // Saves the choice under the basis of this render. If a setter from an earlier plan is called
  // late, its basis no longer matches, and the next render discards the choice.
  return [current.mapping, (mapping: Record<string, string>) => setHeld({ basis, mapping })] as const
}

interface DestinationSelectProps {
  /**
   * The name of the old status. It is the accessible name of the select, which has no visible
   * label attached to it.
   */
  label: string
  /**
   * Empty if nothing is chosen. The trigger then shows no status.
   */
  value: string
  targetKeys: readonly string[]
  disabled: boolean
  onChange: (statusKey: string) => void
}

/**
 * Controlled by the parent, so a choice shows only after it has come back as `value`. An empty or
 * null value from the select is dropped, so `onChange` always gets a real key and can't clear an
 * entry.
 */
const DestinationSelect = ({ label, value, targetKeys, disabled, onChange }: DestinationSelectProps) => (
  <Select value={value} disabled={disabled} onValueChange={(next) => next && onChange(next)}>
    <SelectTrigger aria-label={label}>
      <SelectValue>{value && <StatusName status={value} />}</SelectValue>
    </SelectTrigger>
    <SelectContent align="start" alignItemWithTrigger={false}>
      {targetKeys.map((key) => (
        <SelectItem key={key} value={key}>
          <StatusName status={key} />
        </SelectItem>
      ))}
    </SelectContent>
  </Select>
)
