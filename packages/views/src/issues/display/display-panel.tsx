/*
 * Renders the settings that decide how an issue page shows its issues. `DisplayPanel` selects the
 * sections that fit the view mode, and the sections read and change the view store themselves. The
 * selects for columns, lanes and order are built on `Choice`, while the chips for fields and
 * hidden statuses are wrapped in `Section`. Custom properties from `useProperties` extend the
 * built-in options for columns, order and fields.
 */
import { useStatusLabel } from '@quorvel/core/issue-statuses/use-status-label.ts'
import {
  type CardProperty,
  DEFAULT_CARD_PROPERTIES,
  type IssueGrouping,
  type IssueSortField,
  type IssueViewMode,
  SORT_FIELDS,
  SWIMLANE_GROUPINGS,
} from '@quorvel/core/issues/stores/view-state.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { Label } from '@quorvel/ui/components/label.tsx'
import { SegmentedToggle } from '@quorvel/ui/components/segmented.tsx'
import { Select, SelectContent, SelectTrigger, SelectValue } from '@quorvel/ui/components/select.tsx'
import { Switch } from '@quorvel/ui/components/switch.tsx'
import { useId, type ReactNode } from 'react'
import { displayedFieldLabels } from '../fields/issue-fields.ts'
import { WorkspaceStatusIcon } from '../glyphs/workspace-status-icon.tsx'
import { SORT_LABEL_KEY } from '../grouping/sort-labels.ts'
import { useBoardGrouping } from '../grouping/use-board-grouping.ts'
import { useColumnStatuses } from '../surface/context/column-statuses.tsx'
import { useViewStore } from '../surface/context/view-store.tsx'
import { loadsByStatus } from '../surface/controller/use-surface-view.ts'
import { isOffered } from '../surface/views/issue-views.tsx'
import { sortFieldOf } from '../table/columns/system-columns.ts'
import { useProperties } from '../table/use-properties.ts'
import { DisplayChip } from './display-chip.tsx'
import { SortDirectionButton } from './sort-direction-button.tsx'
import { sortDirectionLabelKey } from './sort-direction-label.ts'
import { VIEW_MODE_ICON } from './view-modes.ts'

/**
 * The key order of the defaults is also the order of the chips. The cast is needed because
 * `Object.keys` returns plain strings.
 */
const cardProperties = Object.keys(DEFAULT_CARD_PROPERTIES) as CardProperty[]
/** The views in which users can choose the visible fields. The table has columns instead, and the chart shows no fields. */
const modesWithFields: readonly IssueViewMode[] = ['board', 'list', 'swimlane']

/**
 * `viewMode` is a prop because the caller may replace a stored mode that the page doesn't offer.
 * Reading the store here instead could show settings for a view that isn't on screen.
 */
interface DisplayPanelProps {
  modes: readonly IssueViewMode[]
  viewMode: IssueViewMode
  hideViewToggle: boolean
}

/** The display settings of the page: its view, its order and the visible fields. */
export function DisplayPanel({ modes, viewMode, hideViewToggle }: DisplayPanelProps) {
  const { t } = useT('issues')
  const setViewMode = useViewStore((state) => state.setViewMode)
  const showSubIssues = useViewStore((state) => state.showSubIssues)
  const toggleShowSubIssues = useViewStore((state) => state.toggleShowSubIssues)
  // The grouping returned by the hook, not the stored one, goes to both the column select and the
  // check for hidden statuses, so these two agree.
  const { grouping } = useBoardGrouping(useViewStore((state) => state.grouping))
  // The toggle needs at least two modes after this filter, because a single one leaves nothing to
  // choose.
  const offered = modes.filter(isOffered)
  return (
    <div className="flex flex-col [&>*]:p-3 [&>:not(:last-child)]:border-b [&>:not(:last-child)]:border-border">
      {!hideViewToggle && offered.length > 1 && (
        <div>
          <SegmentedToggle
            label={t(($) => $.display.view_mode)}
            value={viewMode}
            onChange={setViewMode}
            buttonClassName="h-12 px-1"
            options={offered.map((mode) => {
              const Icon = VIEW_MODE_ICON[mode]
              const name = t(($) => $.view[mode])
              // Each option is a pair of value and content. `as const` keeps it a tuple, where
              // TypeScript would otherwise infer an array of mixed types. The `title` shows the
              // full name if the label is truncated.
              return [
                mode,
                <span key={mode} title={name} className="flex min-w-0 flex-col items-center gap-1">
                  <Icon size={16} aria-hidden />
                  <span className="max-w-full truncate">{name}</span>
                </span>,
              ] as const
            })}
          />
        </div>
      )}
      <div className="flex flex-col gap-2">
        {viewMode === 'board' && <BoardGrouping grouping={grouping} />}
        {viewMode === 'swimlane' && <LaneGrouping />}
        {viewMode !== 'gantt' && <Sorting />}
        <Label className="h-7 justify-between font-normal text-muted-foreground">
          {t(($) => $.display.show_sub_issues)}
          <Switch size="sm" checked={showSubIssues} onCheckedChange={toggleShowSubIssues} />
        </Label>
      </div>
      {modesWithFields.includes(viewMode) && <FieldChips />}
      {(viewMode === 'swimlane' || loadsByStatus({ viewMode, grouping })) && <HiddenStatuses />}
    </div>
  )
}

/**
 * `Value` ties the options to the setter: `onChange` receives the same narrow union that `value`
 * has, so callers can pass store setters without a cast.
 */
interface ChoiceProps<Value extends string> {
  caption: string
  value: Value
  options: readonly { value: Value; label: string }[]
  onChange: (value: Value) => void
  /** Rendered next to the select. */
  children?: ReactNode
}

/**
 * Shows a caption, a select and optional extra controls in one row. The select can report null,
 * which is ignored, so `onChange` only gets real values.
 */
function Choice<Value extends string>({ caption, value, options, onChange, children }: ChoiceProps<Value>) {
  // Several of these rows can be in the panel at once, such as lanes and order in the swimlane
  // view. A generated id lets each select refer to its own caption.
  const captionId = useId()
  return (
    <div className="flex items-center gap-2">
      <span id={captionId} className="mr-auto text-label font-normal text-muted-foreground">
        {caption}
      </span>
      <Select value={value} items={options} onValueChange={(next) => next !== null && onChange(next)}>
        <SelectTrigger size="sm" aria-labelledby={captionId} className="max-w-40">
          <SelectValue />
        </SelectTrigger>
        <SelectContent align="end" alignItemWithTrigger={false} className="w-auto" />
      </Select>
      {children}
    </div>
  )
}

/**
 * Takes the current grouping from `DisplayPanel` but writes to the store directly.
 */
function BoardGrouping({ grouping }: { grouping: IssueGrouping }) {
  const { t } = useT('issues')
  const setGrouping = useViewStore((state) => state.setGrouping)
  const { properties } = useProperties()
  // Only properties of type `select` can form columns here. One with the id `p1` gets the value
  // `property:p1`, and the prefix keeps it apart from built-in values such as `status`.
  const options: { value: IssueGrouping; label: string }[] = [
    { value: 'status', label: t(($) => $.display.group_status) },
    { value: 'assignee', label: t(($) => $.display.group_assignee) },
    { value: 'project', label: t(($) => $.display.group_project) },
    ...properties
      .filter(({ type }) => type === 'select')
      .map(({ id, name }) => ({ value: `property:${id}` as const, label: name })),
  ]
  return <Choice caption={t(($) => $.display.columns)} value={grouping} options={options} onChange={setGrouping} />
}

/**
 * Lanes have their own field in the store, so changing them leaves the columns of the board as
 * they are. The label key is built from the value, so each entry of `SWIMLANE_GROUPINGS` needs a
 * `group_` text in `display`.
 */
function LaneGrouping() {
  const { t } = useT('issues')
  const grouping = useViewStore((state) => state.swimlaneGrouping)
  const setSwimlaneGrouping = useViewStore((state) => state.setSwimlaneGrouping)
  return (
    <Choice
      caption={t(($) => $.display.lanes)}
      value={grouping}
      options={SWIMLANE_GROUPINGS.map((value) => ({ value, label: t(($) => $.display[`group_${value}`]) }))}
      onChange={setSwimlaneGrouping}
    />
  )
}

/**
 * Lists the built-in sort fields first and the custom properties after them. The button beside the
 * select flips the stored direction, and its label describes the direction that applies now, not
 * the one after a click.
 */
function Sorting() {
  const { t } = useT('issues')
  const field = useViewStore((state) => state.sortBy)
  const direction = useViewStore((state) => state.sortDirection)
  const setSortBy = useViewStore((state) => state.setSortBy)
  const setSortDirection = useViewStore((state) => state.setSortDirection)
  const { properties, propertyById } = useProperties()
  const options: { value: IssueSortField; label: string }[] = [
    ...SORT_FIELDS.map((value) => ({ value, label: t(($) => $.display[SORT_LABEL_KEY[value]]) })),
    ...properties.flatMap(({ id, name }) => {
      // A property without a sort field yields an empty array, which `flatMap` drops, so it
      // doesn't appear as an option.
      const value = sortFieldOf(`property:${id}`, propertyById)
      return value ? { value, label: name } : []
    }),
  ]
  return (
    <Choice caption={t(($) => $.display.sort)} value={field} options={options} onChange={setSortBy}>
      {/* The manual order can't be reversed. */}
      {field !== 'position' && (
        <SortDirectionButton
          label={t(($) => $.display[sortDirectionLabelKey(field, direction)])}
          onClick={() => setSortDirection(direction === 'asc' ? 'desc' : 'asc')}
        />
      )}
    </Choice>
  )
}

/**
 * The `aria-label` gives the group its accessible name, because the visible paragraph isn't linked
 * to it.
 */
const Section = ({ caption, children }: { caption: string; children: ReactNode }) => (
  <div role="group" aria-label={caption}>
    <p className="mb-2 text-caption font-medium text-faint-foreground">{caption}</p>
    <div className="flex flex-wrap gap-1.5">{children}</div>
  </div>
)

/**
 * Built-in fields are stored as a record of flags and custom ones as a list of ids, hence the two
 * toggles. A built-in field without an entry in the record counts as hidden.
 */
function FieldChips() {
  const { t } = useT('issues')
  const shown = useViewStore((state) => state.cardProperties)
  const shownIds = useViewStore((state) => state.cardPropertyIds)
  const toggle = useViewStore((state) => state.toggleCardProperty)
  const toggleId = useViewStore((state) => state.toggleCardPropertyId)
  const { properties } = useProperties()
  return (
    <Section caption={t(($) => $.display.fields)}>
      {cardProperties.map((key) => (
        <DisplayChip key={key} pressed={shown[key] ?? false} onPressedChange={() => toggle(key)}>
          {t(($) => $.detail[displayedFieldLabels[key]])}
        </DisplayChip>
      ))}
      {properties.map(({ id, name }) => (
        <DisplayChip key={id} pressed={shownIds.includes(id)} onPressedChange={() => toggleId(id)}>
          <span className="truncate">{name}</span>
        </DisplayChip>
      ))}
    </Section>
  )
}

/** Lists the statuses whose columns or sections are hidden, so that users can show them again. */
function HiddenStatuses() {
  const { t } = useT('issues')
  const labelOf = useStatusLabel(useWorkspaceId())
  const hidden = useViewStore((state) => state.hiddenStatuses)
  const showStatus = useViewStore((state) => state.showStatus)
  // Filtering the column statuses, not the hidden ones, keeps the order of the columns and leaves
  // out hidden statuses that have no column here. Columns a, b and c with c, x and a hidden give a
  // and c.
  const statuses = useColumnStatuses().filter((status) => hidden.includes(status))
  // An empty section would still add a caption, padding and a border to the panel.
  if (statuses.length === 0) return null
  return (
    <Section caption={t(($) => $.display.hidden_statuses)}>
      {statuses.map((status) => (
        <DisplayChip
          key={status}
          pressed={false}
          aria-label={t(($) => $.display.show_status, { name: labelOf(status) })}
          onPressedChange={() => showStatus(status)}
        >
          <WorkspaceStatusIcon status={status} className="size-3.5" />
          <span className="truncate">{labelOf(status)}</span>
        </DisplayChip>
      ))}
    </Section>
  )
}
