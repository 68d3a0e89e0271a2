/*
 * Shows a searchable list of the workspace's issue labels as filter values. The caller holds the
 * selection and is told the id of the label that was toggled.
 */
import { labelListOptions } from '@quorvel/core/labels/label-queries.ts'
import { useNameMatch } from '@quorvel/core/lib/pinyin.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useQuery } from '@tanstack/react-query'
import { LabelChip } from '../../../labels/label-chip.tsx'
import { SubmenuPanel } from '../../menu/submenu-panel.tsx'
import { FilterValueList } from '../value-list.tsx'
import type { FixedFilterProps } from './none-value.ts'

interface LabelSubContentProps extends FixedFilterProps {
  counts?: ReadonlyMap<string, number>
  /**
   * Ids of labels, as in `fixedIds` and the keys of `counts`. All of them are matched against the
   * id that each row has as its value.
   */
  selected: readonly string[]
  onToggle: (labelId: string) => void
  fixedIds?: ReadonlySet<string>
}

/** The submenu for filtering by labels. */
export function LabelSubContent({ counts, selected, onToggle, fixedIds, fixedTitle }: LabelSubContentProps) {
  const { t } = useT('issues')
  // Empty until the labels have loaded, so the list has no rows at first.
  const { data: labels = [] } = useQuery(labelListOptions(useWorkspaceId(), 'issue'))
  const nameMatches = useNameMatch()
  // The search compares names, while the selection uses ids, so two labels with the same name
  // remain separate rows.
  return (
    <SubmenuPanel>
      <FilterValueList
        groupsFor={(query) => [
          {
            values: labels
              .filter(({ name }) => nameMatches(name, query))
              .map((label) => ({ value: label.id, label: label.name, content: <LabelChip label={label} /> })),
          },
        ]}
        emptyText={t(($) => $.filters.no_labels)}
        selected={new Set(selected)}
        counts={counts}
        fixed={fixedIds}
        fixedTitle={fixedTitle}
        onToggle={onToggle}
      />
    </SubmenuPanel>
  )
}
