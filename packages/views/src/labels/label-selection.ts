import { useAttachLabel, useDetachLabel } from '@quorvel/core/labels/issue-label-mutations.ts'
import type { LabelCatalog } from '@quorvel/core/labels/keys.ts'
import { useAttachResourceLabel, useDetachResourceLabel } from '@quorvel/core/labels/label-mutations.ts'
import { issueLabelsOptions, labelListOptions, resourceLabelsOptions } from '@quorvel/core/labels/label-queries.ts'
import { cachedIssueLabels } from '@quorvel/core/issues/refs/cached-issue.ts'
import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { IssueLabel } from '@quorvel/core/types/issue.ts'
import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useReportedChange } from '../platform/use-reported-change.ts'

/** The labels of a record, with functions to change them. */
export interface LabelSelection {
  catalog: LabelCatalog
  selected: readonly IssueLabel[]
  add: (labelId: string) => void
  remove: (labelId: string) => void
  /** Called when a new label is being created. It is added as soon as it exists. Resolves with its id, or undefined if that has failed. */
  onCreating?: ((created: Promise<string | undefined>) => void) | undefined
}

const none: never[] = []

/** Shows failures, also those that arrive after the picker has closed. */
function useReportedLabels(
  { mutateAsync: attach }: ReturnType<typeof useAttachLabel | typeof useAttachResourceLabel>,
  { mutateAsync: detach }: ReturnType<typeof useDetachLabel | typeof useDetachResourceLabel>,
): Pick<LabelSelection, 'add' | 'remove'> {
  const report = useReportedChange()
  return {
    add: (labelId) => void report(() => attach(labelId)),
    remove: (labelId) => void report(() => detach(labelId)),
  }
}

export function useIssueLabelSelection(issueId: string): LabelSelection {
  const cache = useQueryClient()
  const ws = useWorkspaceId()
  const { data: labels } = useQuery(issueLabelsOptions(ws, issueId))
  return {
    catalog: 'issue',
    // Until the labels have loaded, or if they can't be loaded, shows those that the list with the issue already had.
    selected: labels ?? cachedIssueLabels(cache, ws, issueId) ?? none,
    ...useReportedLabels(useAttachLabel(issueId), useDetachLabel(issueId)),
  }
}

export function useSkillLabelSelection(skillId: string): LabelSelection {
  const { data: selected = none } = useQuery(resourceLabelsOptions(useWorkspaceId(), 'skill', skillId))
  return {
    catalog: 'skill',
    selected,
    ...useReportedLabels(useAttachResourceLabel('skill', skillId), useDetachResourceLabel('skill', skillId)),
  }
}

/** For an issue that doesn't exist yet. Ids of unknown labels are kept but not shown. */
export function useDraftLabelSelection(
  selectedIds: readonly string[],
  onChange: (ids: string[]) => void,
  onCreating?: LabelSelection['onCreating'],
): LabelSelection {
  const { data: labels = none } = useQuery(labelListOptions(useWorkspaceId()))
  const latest = useLatest({ selectedIds, onChange })
  return {
    catalog: 'issue',
    onCreating,
    selected: selectedIds.flatMap((id) => labels.find((label) => label.id === id) ?? []),
    // A label can finish being created after others were selected, so it is added to the latest selection.
    add(labelId) {
      const now = latest.current
      if (!now.selectedIds.includes(labelId)) now.onChange([...now.selectedIds, labelId])
    },
    remove: (labelId) => latest.current.onChange(latest.current.selectedIds.filter((id) => id !== labelId)),
  }
}
