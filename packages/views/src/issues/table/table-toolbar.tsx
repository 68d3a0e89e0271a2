/*
 * Draws the bar above the issue table, with a search field on the left and menus for grouping and
 * export on the right. The search text and the running export come in as props, and changes go
 * back to the parent through callbacks. The grouping menu instead reads and writes the view store
 * directly, and the export menu looks at the selection store to see whether there is anything
 * selected to export. The bar keeps no state of its own, so what it shows follows from its props
 * and those stores.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { isImeComposing } from '@quorvel/core/shortcuts/shortcut-target.ts'
import type { TableGrouping } from '@quorvel/core/issues/stores/view-state.ts'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import {
  DropdownMenu,
  DropdownMenuCheckboxItem,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { InputGroup, InputGroupAddon, InputGroupInput } from '@quorvel/ui/components/input-group.tsx'
import { SearchClearButton } from '@quorvel/ui/components/search-field.tsx'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { KEEPS_TEXT } from '@quorvel/ui/lib/typed-text.ts'
import { Download, Layers, Search } from 'lucide-react'
import { useStore } from 'zustand'
import { useIssueSurfaceSelectionApi } from '../surface/context/selection.tsx'
import { useViewStore } from '../surface/context/view-store.tsx'
import type { ExportMode } from './export/use-table-export.ts'
import type { TableViewMeta } from './table-view-meta.ts'

interface TableToolbarProps {
  meta: TableViewMeta
  search: string
  /**
   * Gets the whole new text after a change, and an empty string when the field is cleared.
   */
  onSearchChange: (search: string) => void
  /**
   * The mode of the export that is running, or null if none is. The export menu can't be opened
   * until it is null again.
   */
  exporting: ExportMode | null
  onExport: (mode: ExportMode) => void
}

export function TableToolbar({ meta, search, onSearchChange, exporting, onExport }: TableToolbarProps) {
  const { t } = meta.page
  return (
    <div className="flex h-11 flex-none items-center gap-1 px-4">
      <TableIssueSearch
        value={search}
        onChange={onSearchChange}
        placeholder={t(($) => $.table.search_placeholder)}
        clearLabel={t(($) => $.table.clear_search)}
      />
      <span className="ml-auto flex">
        <GroupMenu meta={meta} />
        <ExportMenu exporting={exporting} onExport={onExport} />
      </span>
    </div>
  )
}

interface TableIssueSearchProps {
  /**
   * The field is controlled: a typed character stays only if `onChange` leads to a new `value`.
   */
  value: string
  onChange: (search: string) => void
  /** Also used as the field's accessible name. */
  placeholder: string
  clearLabel: string
}

const TableIssueSearch = ({ value, onChange, placeholder, clearLabel }: TableIssueSearchProps) => (
  <InputGroup className="h-(--button-height-sm) max-w-64">
    <InputGroupAddon>
      <Search size={14} />
    </InputGroupAddon>
    <InputGroupInput
      inputMode="search"
      value={value}
      placeholder={placeholder}
      aria-label={placeholder}
      autoComplete="off"
      spellCheck={false}
      {...KEEPS_TEXT}
      className="px-2 text-label font-normal"
      onChange={(event) => onChange(event.target.value)}
      onKeyDown={(event) => {
        // While an input method composes text, Enter and Escape belong to its list of candidates.
        // Without this check, confirming a word would leave the field, and cancelling one would
        // also erase the search.
        if (isImeComposing(event.nativeEvent) || (event.key !== 'Enter' && event.key !== 'Escape')) return
        event.preventDefault()
        // Escape drops the search, whereas Enter keeps it; both then leave the field. With "1"
        // typed, Enter leaves "1" and Escape leaves an empty field.
        if (event.key === 'Escape') onChange('')
        // The next keys move the cursor in the table.
        event.currentTarget.blur()
      }}
    />
    {value !== '' && <SearchClearButton label={clearLabel} onClear={() => onChange('')} />}
  </InputGroup>
)

/** The types of custom properties by which the table can be grouped: those with few different values. */
const groupable = new Set(['select', 'checkbox'])

/**
 * Offers one grouping at a time as radio items, and below them a separate switch for nesting
 * sub-issues, which can be combined with any grouping.
 */
function GroupMenu({ meta: { page, properties, columnLabel } }: Pick<TableToolbarProps, 'meta'>) {
  const { t } = page
  const grouping = useViewStore((state) => state.tableGrouping)
  const hierarchy = useViewStore((state) => state.tableHierarchy)
  const setTableGrouping = useViewStore((state) => state.setTableGrouping)
  const toggleTableHierarchy = useViewStore((state) => state.toggleTableHierarchy)
  // Builds the choices in the order in which the menu shows them: none, the three built-in fields,
  // then the custom properties of a groupable type. A select property with the id "p1" becomes
  // "property:p1", while a text property is left out. The prefix keeps a property's id from being
  // mistaken for a built-in value such as "status".
  const choices: { value: TableGrouping; label: string }[] = [
    { value: 'none', label: t(($) => $.table.no_grouping) },
    ...(['status', 'assignee', 'project'] as const).map((value) => ({ value, label: columnLabel(value) })),
    ...properties
      .filter(({ type }) => groupable.has(type))
      .map(({ id, name }) => ({ value: `property:${id}` as const, label: name })),
  ]
  // Serves both as the name of the icon button and as the heading inside the menu.
  const label = t(($) => $.table.group_by)
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        render={
          <IconButton label={label} tooltipSide="bottom" className={cn(grouping !== 'none' && 'text-foreground')}>
            <Layers />
          </IconButton>
        }
      />
      <DropdownMenuContent align="end">
        <DropdownMenuGroup>
          <DropdownMenuLabel>{label}</DropdownMenuLabel>
          <DropdownMenuRadioGroup value={grouping} onValueChange={setTableGrouping}>
            {choices.map((choice) => (
              <DropdownMenuRadioItem key={choice.value} value={choice.value}>
                <span className="truncate">{choice.label}</span>
              </DropdownMenuRadioItem>
            ))}
          </DropdownMenuRadioGroup>
        </DropdownMenuGroup>
        <DropdownMenuSeparator />
        <DropdownMenuCheckboxItem checked={hierarchy} onCheckedChange={toggleTableHierarchy}>
          {t(($) => $.table.nest_sub_issues)}
        </DropdownMenuCheckboxItem>
      </DropdownMenuContent>
    </DropdownMenu>
  )
}

/**
 * Disables the whole trigger during an export and shows a spinner in it, so that no second export
 * can be started from here.
 */
function ExportMenu({ exporting, onExport }: Pick<TableToolbarProps, 'exporting' | 'onExport'>) {
  const { t } = useT('issues')
  // Selects a boolean instead of the set, so that the menu renders again when the selection
  // becomes empty or stops being empty, but not when it grows from one issue to two.
  const hasSelection = useStore(useIssueSurfaceSelectionApi(), ({ selectedIds }) => selectedIds.size > 0)
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        disabled={exporting !== null}
        render={
          <IconButton label={t(($) => $.table.export)} tooltipSide="bottom">
            {exporting ? <Spinner /> : <Download />}
          </IconButton>
        }
      />
      <DropdownMenuContent align="end">
        <DropdownMenuItem onClick={() => onExport('all')}>{t(($) => $.table.export_all)}</DropdownMenuItem>
        <DropdownMenuItem disabled={!hasSelection} onClick={() => onExport('selected')}>
          {t(($) => $.table.export_selected)}
        </DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
