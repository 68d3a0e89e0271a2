/*
 * Renders one settings row with a select for the status that merging gives to an issue. The
 * choices are built from the workspace's status catalog together with the built-in statuses, plus
 * an entry for no change of status. The selected value is derived from the workspace on each
 * render and never copied into local state, so a choice shows up once the workspace itself has
 * changed. Picking an entry goes through `choose`, which saves it with a workspace update and
 * locks the select meanwhile.
 */
import type { IssueStatusCatalog } from '@quorvel/core/issue-statuses/status-catalog.ts'
import { useIssueStatuses } from '@quorvel/core/issue-statuses/use-issue-statuses.ts'
import { useStatusLabel } from '@quorvel/core/issue-statuses/use-status-label.ts'
import { BUILT_IN_STATUS_CATEGORY, BUILT_IN_STATUS_ORDER } from '@quorvel/core/issues/status-category.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { derivePRMergeStatus, PR_MERGE_STATUS_NONE } from '@quorvel/core/source-control/source-control-settings.ts'
import { useCurrentWorkspace } from '@quorvel/core/workspace/current-workspace.ts'
import { updateWorkspace } from '@quorvel/core/workspace/update-workspace.ts'
import {
  Select,
  SelectContent,
  SelectGroup,
  SelectItem,
  SelectLabel,
  SelectSeparator,
  SelectTrigger,
  SelectValue,
} from '@quorvel/ui/components/select.tsx'
import { useQueryClient } from '@tanstack/react-query'
import { CircleX } from 'lucide-react'
import { Fragment } from 'react'
import { useSingleChange } from '../platform/use-single-change.ts'
import { WorkspaceStatusIcon } from '../issues/glyphs/workspace-status-icon.tsx'
import { SettingsRow } from '../settings/blocks/settings-row.tsx'

/** Merging can't move an issue back to the backlog or cancel it. */
const TARGET_CATEGORIES = ['started', 'done'] as const

/** Statuses that can be chosen as the target of merging, by category. */
const mergeTargetGroups = ({ entryOf, inCategory }: Pick<IssueStatusCatalog, 'entryOf' | 'inCategory'>) =>
  TARGET_CATEGORIES.map((category) => ({
    category,
    keys: [
      ...BUILT_IN_STATUS_ORDER.filter((key) => BUILT_IN_STATUS_CATEGORY[key] === category && !entryOf(key)),
      ...inCategory(category).map(({ key }) => key),
    ].filter((key) => key !== 'blocked'),
  }))

/** Setting for the status that an issue gets once all its pull requests are merged. */
export function PRMergeStatusRow({ canManage }: { canManage: boolean }) {
  const { t } = useT('settings')
  const cache = useQueryClient()
  // Locks the select while a choice is being saved, so a second one can't be started from it.
  const { isRunning: isSaving, run } = useSingleChange()
  const workspace = useCurrentWorkspace()
  const ws = workspace?.id ?? ''
  const catalog = useIssueStatuses(ws)
  const labelOf = useStatusLabel(ws)
  // A built-in status that has a catalog entry is taken from the catalog alone, so it isn't listed
  // twice. One without an entry is added from the built-in order, ahead of the catalog's own.
  // `blocked` is dropped from both sources.
  const groups = mergeTargetGroups(catalog)
  const held = derivePRMergeStatus(workspace)
  // Until the catalog has loaded, the saved key is taken as valid, as a workspace's own status
  // would otherwise briefly show as "none". After that, a key found in no group, such as
  // `blocked`, is displayed as "none" without changing what is saved.
  const isOffered = !catalog.isLoaded || groups.some(({ keys }) => keys.includes(held))
  const value = isOffered ? held : PR_MERGE_STATUS_NONE

  const choose = async (next: string | null) => {
    // The select can report null, and picking the entry already shown needs no request.
    if (!next || !workspace || next === value) return
    // The settings object is rebuilt from the latest workspace, so that the other settings in it
    // are kept and only `pr_merge_status` changes.
    await run(
      () => updateWorkspace(cache, ws, (latest) => ({ settings: { ...latest?.settings, pr_merge_status: next } })),
      t(($) => $.auto_save.failed),
    )
  }
  // Draws a status both in the list and, as the render function of `SelectValue`, in the trigger,
  // which keeps the two alike.
  const option = (key: string) =>
    key === PR_MERGE_STATUS_NONE ? (
      <>
        <CircleX size={16} className="flex-none text-muted-foreground" />
        {t(($) => $.pr_merge_status.none)}
      </>
    ) : (
      <>
        <WorkspaceStatusIcon status={key} />
        <span className="truncate">{labelOf(key)}</span>
      </>
    )
  const label = t(($) => $.pr_merge_status.label)
  return (
    <SettingsRow
      anchor="pr-merge-status"
      size="select"
      label={label}
      description={t(($) => $.pr_merge_status.description)}
    >
      <Select value={value} disabled={!canManage || isSaving} onValueChange={(next) => void choose(next)}>
        <SelectTrigger aria-label={label}>
          <SelectValue>{option}</SelectValue>
        </SelectTrigger>
        <SelectContent align="end">
          <SelectItem value={PR_MERGE_STATUS_NONE}>{option(PR_MERGE_STATUS_NONE)}</SelectItem>
          {groups.map(({ category, keys }) => (
            <Fragment key={category}>
              <SelectSeparator />
              <SelectGroup>
                <SelectLabel>{t(($) => $.issue_statuses.category_labels[category])}</SelectLabel>
                {keys.map((key) => (
                  <SelectItem key={key} value={key}>
                    {option(key)}
                  </SelectItem>
                ))}
              </SelectGroup>
            </Fragment>
          ))}
        </SelectContent>
      </Select>
    </SettingsRow>
  )
}
