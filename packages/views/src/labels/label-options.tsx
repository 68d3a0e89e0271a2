import { labelListOptions } from '@quorvel/core/labels/label-queries.ts'
import { useNameMatch } from '@quorvel/core/lib/pinyin.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { WorkspaceLabel } from '@quorvel/core/types/issue.ts'
import { useQuery } from '@tanstack/react-query'
import { Plus } from 'lucide-react'
import { useMemo, type Dispatch, type SetStateAction } from 'react'
import { ColorDot } from '../appearance/color-dot.tsx'
import { LongList } from '../pickers/long-list.tsx'
import { PickerEmpty, PickerItem } from '../pickers/picker-item.tsx'
import type { LabelSelection } from './label-selection.ts'
import { pickInlineColor } from './pick-inline-color.ts'
import type { InlineLabelCreation } from './use-create-inline-label.ts'

const noLabels: readonly WorkspaceLabel[] = []

interface LabelOptionsProps {
  selection: LabelSelection
  /** Passed in, because creating a label must continue when the list closes. */
  creation: InlineLabelCreation
  search: string
  onSearchChange: Dispatch<SetStateAction<string>>
}

/** The labels that match the search, and an option to create one with that name. */
export function LabelOptions({
  selection: { catalog, selected, add, remove, onCreating },
  creation: { create, isCreating },
  search,
  onSearchChange,
}: LabelOptionsProps) {
  const { t } = useT('issues')
  const { data: loaded } = useQuery(labelListOptions(useWorkspaceId(), catalog))
  const labels = loaded ?? noLabels

  const nameMatches = useNameMatch()
  const name = search.trim()
  const sought = name.toLowerCase()
  const { matches, isKnown } = useMemo(
    () => ({
      matches: labels.filter((label) => nameMatches(label.name, sought)),
      isKnown: labels.some((label) => label.name.toLowerCase() === sought),
    }),
    [labels, sought, nameMatches],
  )
  const selectedIds = new Set(selected.map(({ id }) => id))
  // Waits for the labels, because one of them may already have this name.
  const canCreate = loaded !== undefined && name !== '' && !isKnown && !isCreating

  const createAndAdd = async () => {
    const created = await create(name)
    if (!created) return undefined
    add(created.id)
    // Don't clear the search if the user has already typed another name.
    onSearchChange((now) => (now.trim() === name ? '' : now))
    return created.id
  }
  return (
    <>
      <LongList entries={matches}>
        {(label) => {
          const isSelected = selectedIds.has(label.id)
          return (
            <PickerItem
              key={label.id}
              selected={isSelected}
              truncationTooltip={label.name}
              onClick={() => (isSelected ? remove(label.id) : add(label.id))}
            >
              <ColorDot color={label.color} />
              <span className="truncate">{label.name}</span>
            </PickerItem>
          )
        }}
      </LongList>
      {canCreate && (
        <PickerItem
          onClick={() => {
            const created = createAndAdd()
            onCreating?.(created)
          }}
        >
          <Plus size={14} className="flex-none text-muted-foreground" />
          <span className="truncate">
            {t(($) => $.pickers.label.create_action)} “{name}”
          </span>
          <span className="ml-auto flex">
            <ColorDot color={pickInlineColor(name)} />
          </span>
        </PickerItem>
      )}
      {matches.length === 0 && !canCreate && !isCreating && <PickerEmpty />}
    </>
  )
}
