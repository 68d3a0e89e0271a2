/*
 * Builds a working collection page from three fixed rows: search, sorting, column display, row
 * selection and a batch bar. The state lives in one component and flows down to the header, the
 * list and the bar, which report changes through callbacks. On each render the rows are filtered
 * by the query, sorted upward and reversed if the direction is down. The display menu and the list
 * share the same sort object, so a change in either shows in both.
 */
import { ActorAvatar } from '@quorvel/ui/components/actor-avatar.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { DropdownMenuItem } from '@quorvel/ui/components/dropdown-menu.tsx'
import { CollectionBatchBar } from '@quorvel/views/layout/collection-list/collection-batch-bar.tsx'
import {
  CollectionEmptyValue,
  CollectionNameCell,
  CollectionTag,
} from '@quorvel/views/layout/collection-list/collection-cells.tsx'
import { CollectionDisplayMenu } from '@quorvel/views/layout/collection-list/collection-display-menu.tsx'
import {
  CollectionCreateButton,
  CollectionFilterButton,
  CollectionResetButton,
} from '@quorvel/views/layout/collection-list/collection-header-buttons.tsx'
import { CollectionList } from '@quorvel/views/layout/collection-list/collection-list.tsx'
import {
  CollectionPageHeader,
  CollectionScopeItems,
} from '@quorvel/views/layout/collection-list/collection-page-header.tsx'
import { CollectionNoMatches } from '@quorvel/views/layout/collection-list/collection-page-state.tsx'
import { CollectionRowMenu } from '@quorvel/views/layout/collection-list/collection-row-menu.tsx'
import { CollectionSearch } from '@quorvel/views/layout/collection-list/collection-search.tsx'
import type { CollectionColumn } from '@quorvel/views/layout/collection-list/collection-types.ts'
import { toggled } from '@quorvel/core/lib/toggled.ts'
import { Archive, ClockArrowUp, Trash } from 'lucide-react'
import { useState } from 'react'
import { GalleryWorkspace } from '../gallery-workspace.tsx'
import { useWords } from '../settings.ts'

/**
 * The name also serves as the row id and as the end of the row's link, so it must be unique.
 */
interface Autopilot {
  name: string
  emoji: string
  /**
   * Undefined means there is no number to show. The cell then draws an empty value, and sorting
   * counts it as 0.
   */
  runs: number | undefined
  isPaused?: boolean
}
/**
 * The counts in the scope menu, 3 and 1, are written by hand and match these rows and the single
 * paused one. Change them together.
 */
const autopilots: Autopilot[] = [
  { name: 'Atlas', emoji: '🐙', runs: 31 },
  { name: 'Fern', emoji: '🦊', runs: 8 },
  { name: 'Otis', emoji: '🦉', runs: undefined, isPaused: true },
]

/** A collection page, from its header to the actions for selected rows. */
export function Lists() {
  const words = useWords()
  const [query, setQuery] = useState('')
  const [scope, setScope] = useState('all')
  // Holds the keys of hidden columns, so the entries must match the key fields of the columns
  // below.
  const [hidden, setHidden] = useState<string[]>([])
  const [sort, setSort] = useState<{ field: string; direction: 'asc' | 'desc' }>({ field: 'name', direction: 'asc' })
  // Holds row ids, which are names here. Starting with 'Fern' makes the batch bar show one
  // selected row from the beginning.
  const [selectedIds, setSelectedIds] = useState<Set<string>>(new Set(['Fern']))

  // A sortKey is the value that lands in sort.field, so it must be one the comparison below
  // understands. The name column isn't marked hideable, unlike the other two.
  const columns: CollectionColumn<Autopilot>[] = [
    {
      key: 'name',
      header: words.projectName,
      sortKey: 'name',
      // For a row that isn't paused the badge expression gives undefined, which draws nothing.
      cell: ({ name, emoji, isPaused }) => (
        <CollectionNameCell
          icon={<ActorAvatar isAgent name={name} initials="A" avatarUrl={`emoji:${emoji}`} />}
          title={name}
          titleTooltip={name}
          badges={isPaused && <CollectionTag>{words.queued}</CollectionTag>}
          description={words.autopilotText}
          muted={isPaused}
        />
      ),
    },
    { key: 'status', header: words.status, hideable: true, cell: () => words.working, core: true },
    {
      key: 'runs',
      header: words.start,
      sortKey: 'runs',
      hideable: true,
      align: 'end',
      // Uses ?? and not ||, so a real count of 0 would still be shown as 0.
      cell: ({ runs }) => runs ?? <CollectionEmptyValue />,
    },
  ]
  // An empty query matches every name, and case is ignored. Any field other than 'name' sorts by
  // runs: Otis counts as 0, so the upward order is Otis, Fern 8, Atlas 31. Both calls return new
  // arrays, which leaves the module's list untouched.
  const ordered = autopilots
    .filter(({ name }) => name.toLowerCase().includes(query.toLowerCase()))
    .toSorted((a, b) => (sort.field === 'name' ? a.name.localeCompare(b.name) : (a.runs ?? 0) - (b.runs ?? 0)))
  const isUp = sort.direction === 'asc'
  // Flips the direction and keeps the field. Both the column headers and the display menu end up
  // here.
  const turn = () => setSort({ ...sort, direction: isUp ? 'desc' : 'asc' })
  const order = {
    ...sort,
    // Toggling the field already sorted by turns the direction, and toggling another starts it
    // upward. From name upward, 'name' gives name downward, while 'runs' gives runs upward.
    onToggle: (field: string) => (field === sort.field ? turn() : setSort({ field, direction: 'asc' })),
    // Unlike onToggle, this keeps the direction: name downward becomes runs downward.
    onFieldChange: (field: string) => setSort({ ...sort, field }),
    onDirectionChange: turn,
  }

  // Downward order comes from reversing the sorted rows, so the comparison needs only one
  // direction. The reset button appears only while there is a query, and the empty state clears
  // the same query. The batch bar counts the selected ids and not the visible rows, so filtering
  // by itself doesn't change its number. Clearing passes a new Set because React would ignore the
  // same one changed in place.
  return (
    <GalleryWorkspace>
      <div className="relative flex h-80 flex-col rounded-page border border-surface-border bg-page-canvas shadow-page">
        <CollectionPageHeader
          icon={ClockArrowUp}
          title={words.list}
          menu={
            <CollectionScopeItems
              value={scope}
              onChange={setScope}
              options={[
                { value: 'all', label: words.list, count: 3 },
                { value: 'queued', label: words.queued, count: 1 },
              ]}
            />
          }
          tools={
            <>
              <CollectionFilterButton count={2} />
              <CollectionSearch value={query} onChange={setQuery} label={words.filter} />
              {query && <CollectionResetButton onClick={() => setQuery('')} />}
            </>
          }
          actions={
            <>
              <CollectionDisplayMenu
                columns={columns}
                hiddenColumns={hidden}
                onToggleColumn={(key) => setHidden(toggled(hidden, key))}
                sort={order}
              />
              <CollectionCreateButton label={words.newAutopilot} />
            </>
          }
        />
        <CollectionList
          label={words.list}
          columns={columns}
          hiddenColumns={hidden}
          rows={isUp ? ordered : ordered.toReversed()}
          getRowId={({ name }) => name}
          getRowHref={({ name }) => `/larkfield/autopilots/${name}`}
          sort={order}
          selection={{ selectedIds, onChange: setSelectedIds }}
          rowMenu={() => (
            <CollectionRowMenu>
              <DropdownMenuItem>
                <Archive />
                {words.archive}
              </DropdownMenuItem>
              <DropdownMenuItem variant="destructive">
                <Trash />
                {words.delete}
              </DropdownMenuItem>
            </CollectionRowMenu>
          )}
          empty={<CollectionNoMatches title={words.none} hasSearch onReset={() => setQuery('')} />}
        />
        <CollectionBatchBar count={selectedIds.size} onClear={() => setSelectedIds(new Set())}>
          <Button variant="ghost" size="sm" className="text-foreground">
            <Archive />
            {words.archive}
          </Button>
        </CollectionBatchBar>
      </div>
    </GalleryWorkspace>
  )
}
