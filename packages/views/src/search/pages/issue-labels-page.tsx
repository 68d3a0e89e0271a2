/*
 * Shows the labels of the workspace with the share of issues that have each one, and toggles the
 * picked label. A selection is changed with one batch request, whose toasts come from
 * `useIssueTargetWriter`. A single issue uses the attach and detach mutations, and the page shows
 * the result itself.
 */
import { useAttachLabelToIssue, useDetachLabel } from '@quorvel/core/labels/issue-label-mutations.ts'
import { issueLabelsOptions, labelListOptions } from '@quorvel/core/labels/label-queries.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { WorkspaceLabel } from '@quorvel/core/types/issue.ts'
import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import { toast } from 'sonner'
import { ColorDot } from '../../appearance/color-dot.tsx'
import { useReportedChange } from '../../platform/use-reported-change.ts'
import { useIssueTargetWriter } from '../commands/issue-target-writer.ts'
import { matchesRow } from '../root/scores.ts'
import { PaletteNote, RowHint } from '../shell/palette-list.tsx'
import type { IssueFieldPageProps } from './issue-field-pages.tsx'
import { OptionList } from './option-list.tsx'

/**
 * A constant keeps the same array between renders while the labels load.
 */
const noLabels: readonly WorkspaceLabel[] = []

/** Adds a label to the issues, or removes it if all of them have it. */
export function IssueLabelsPage({ target, query }: IssueFieldPageProps) {
  const { t } = useT('search')
  const report = useReportedChange()
  const ws = useWorkspaceId()
  // Hooks can't be skipped for a selection, so they get a placeholder. `change` returns before it
  // would use this ID for a selection.
  const issueId = target.kind === 'single' ? target.issue.id : ''
  const { data: labels = noLabels, isPending } = useQuery(labelListOptions(ws))
  // Load the issue's current labels, because `target.issue` may be outdated.
  const { data: ownLabels } = useQuery(issueLabelsOptions(ws, issueId))
  const { applyLabels } = useIssueTargetWriter(target)
  const { mutateAsync: attach } = useAttachLabelToIssue()
  const { mutateAsync: detach } = useDetachLabel(issueId)

  // The loaded labels are spread last and replace those of the target. Until they arrive, `own` is
  // undefined, the spread adds nothing and the target's labels count.
  const issues = useMemo(() => {
    const own = ownLabels && { labels: ownLabels }
    return target.kind === 'single' ? [{ ...target.issue, ...own }] : target.issues
  }, [target, ownLabels])
  // `isAdded` is the wanted state: true attaches the label, false detaches it.
  const change = async ({ id, name }: WorkspaceLabel, isAdded: boolean) => {
    const message = isAdded ? t(($) => $.toast.label_added, { name }) : t(($) => $.toast.label_removed, { name })
    if (target.kind === 'batch') return applyLabels(isAdded ? { add: [id] } : { remove: [id] }, message)
    // `report` gets the failure text, so only the success toast is left to do here, and it depends
    // on the outcome.
    const isDone = await report(
      () => (isAdded ? attach({ issueId, labelId: id }) : detach(id)),
      t(($) => $.toast.update_failed),
    )
    return isDone && toast.success(message)
  }
  // While the labels load, an empty list does not yet mean that there is no match.
  if (!isPending && !labels.some(({ name }) => matchesRow(name, [], query)))
    return <PaletteNote>{t(($) => $.empty.no_labels)}</PaletteNote>
  return (
    <OptionList
      heading={t(($) => $.pages.labels)}
      query={query}
      options={labels.map((label) => {
        const count = issues.filter((issue) => issue.labels?.some(({ id }) => id === label.id)).length
        // With three issues of which two have the label, `count` is 2, the row shows 2/3 and a
        // pick adds the label. At 3/3 the row is current and a pick removes it. At 0 the hint is
        // left out.
        const isCurrent = count === issues.length
        return {
          value: `label:${label.id}`,
          label: label.name,
          icon: (
            <span className="flex size-4 flex-none items-center justify-center">
              <ColorDot color={label.color} />
            </span>
          ),
          isCurrent,
          trailing: count > 0 && <RowHint>{`${count}/${issues.length}`}</RowHint>,
          onPick: () => void change(label, !isCurrent),
        }
      })}
    />
  )
}
