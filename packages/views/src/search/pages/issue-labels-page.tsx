import { useAttachLabelToIssue, useDetachLabel } from '@quorvel/core/labels/issue-label-mutations.ts'
import { issueLabelsOptions, labelListOptions } from '@quorvel/core/labels/label-queries.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { IssueLabel } from '@quorvel/core/types/issue.ts'
import { useQuery } from '@tanstack/react-query'
import { toast } from 'sonner'
import { ColorDot } from '../../appearance/color-dot.tsx'
import { useReportedChange } from '../../platform/use-reported-change.ts'
import { useIssueTargetWriter } from '../commands/issue-target-writer.ts'
import { matchesRow } from '../root/scores.ts'
import { PaletteNote, RowHint } from '../shell/palette-list.tsx'
import type { IssueFieldPageProps } from './issue-field-pages.tsx'
import { OptionList } from './option-list.tsx'

const noLabels: readonly IssueLabel[] = []

/** Adds a label to the issues, or removes it if all of them have it. */
export function IssueLabelsPage({ target, query }: IssueFieldPageProps) {
  const { t } = useT('search')
  const report = useReportedChange()
  const ws = useWorkspaceId()
  const issueId = target.kind === 'single' ? target.issue.id : ''
  const { data: labels = noLabels, isPending } = useQuery(labelListOptions(ws))
  // Load the issue's current labels, because `target.issue` may be outdated.
  const { data: ownLabels } = useQuery(issueLabelsOptions(ws, issueId))
  const { issues, applyLabels } = useIssueTargetWriter(target)
  const { mutateAsync: attach } = useAttachLabelToIssue()
  const { mutateAsync: detach } = useDetachLabel(issueId)

  const held = issues.map((issue) => new Set((ownLabels ?? issue.labels ?? noLabels).map(({ id }) => id)))
  const toggle = async ({ id, name }: IssueLabel, isOnAll: boolean) => {
    const message = isOnAll ? t(($) => $.toast.label_removed, { name }) : t(($) => $.toast.label_added, { name })
    if (target.kind === 'batch') {
      applyLabels(isOnAll ? { remove: [id] } : { add: [id] }, message)
      return
    }
    const isDone = await report(
      () => (isOnAll ? detach(id) : attach({ issueId, labelId: id })),
      t(($) => $.toast.update_failed),
    )
    if (isDone) toast.success(message)
  }
  if (!isPending && !labels.some(({ name }) => matchesRow(name, [], query)))
    return <PaletteNote>{t(($) => $.empty.no_labels)}</PaletteNote>
  return (
    <OptionList
      heading={t(($) => $.pages.labels)}
      query={query}
      options={labels.map((label) => {
        const count = held.filter((ids) => ids.has(label.id)).length
        const isOnAll = count === issues.length
        return {
          value: `label:${label.id}`,
          label: label.name,
          icon: (
            <span className="flex size-4 flex-none items-center justify-center">
              <ColorDot color={label.color} />
            </span>
          ),
          isCurrent: isOnAll,
          trailing: count > 0 && <RowHint>{`${count}/${issues.length}`}</RowHint>,
          onPick: () => void toggle(label, isOnAll),
        }
      })}
    />
  )
}
