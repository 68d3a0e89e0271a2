/*
 * Draws the editor for a tree of filter rules and writes its changes to the view store. The root
 * comes from the store, or from a local group as long as the store has none. Rows and group cards
 * keep no copy of the tree: they call back with an edit function, `edit` applies it to the node
 * with the given id, and the stored result comes back through props. The root level draws
 * conditions and groups, while a group card draws only conditions. Both levels share one limit for
 * adding.
 */
import { simpleFromAdvancedFilter } from '@quorvel/core/issues/filters/convert-filters.ts'
import type { FilterDimension } from '@quorvel/core/issues/filters/dimensions.ts'
import {
  advancedFilterConditionSlots,
  createFilterCondition,
  createFilterGroup,
  editAdvancedFilter,
  type FilterGroup,
  type FilterNode,
} from '@quorvel/core/issues/filters/filter-tree.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button, type ButtonProps } from '@quorvel/ui/components/button.tsx'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { Select, SelectContent, SelectTrigger, SelectValue } from '@quorvel/ui/components/select.tsx'
import { ListTree, Plus, Trash2 } from 'lucide-react'
import { useState, type ReactElement, type ReactNode } from 'react'
import { useViewStore } from '../../surface/context/view-store.tsx'
import { type FilterValueCatalog, useFilterValueCatalog } from '../use-filter-value-catalog.tsx'
import { ConditionRow } from './condition-row.tsx'
import { RowActions } from './row-actions.tsx'
import { type ConditionField, type ConditionFields, useConditionFields } from './use-condition-fields.tsx'

/**
 * Adding is possible while the slots counted from the root are below this number: at 49 the add
 * buttons work, at 50 they are disabled.
 */
const MAX_SLOTS = 50

type Match = FilterGroup['match']
/**
 * The function gets the node with this id and returns the nodes that take its place. An empty list
 * deletes the node, a list of one replaces it, and a list of two puts another node next to it, as
 * when a row is duplicated.
 */
type Edit = (id: string, edit: (node: FilterNode) => FilterNode[]) => void

/**
 * A new group gets the mode that its parent doesn't have, because a group with the same mode would
 * match the same issues as a flat list. Under `all`, "A and (B or C)" needs an `any` group for B
 * and C.
 */
const opposite = (match: Match): Match => (match === 'all' ? 'any' : 'all')
/**
 * Makes an edit that adds a child at the end of a group. It copies the node and its list of
 * children, so the tree held by the store is not mutated. A condition has no children and is
 * returned unchanged.
 */
const withChild = (child: FilterNode) => (node: FilterNode) =>
  node.type === 'group' ? [{ ...node, children: [...node.children, child] }] : [node]
const withMatch = (match: Match) => (node: FilterNode) => (node.type === 'group' ? [{ ...node, match }] : [node])

/** Edits the page's filter rules: conditions, and groups of conditions with one level of nesting. */
export function AdvancedFilterPanel({ fields: dimensions }: { fields: readonly FilterDimension[] }) {
  const { t } = useT('issues')
  const stored = useViewStore((state) => state.advancedFilter)
  const setAdvancedFilter = useViewStore((state) => state.setAdvancedFilter)
  const exitAdvancedFilter = useViewStore((state) => state.exitAdvancedFilter)
  // The initializer runs once, so the root keeps the same id across renders until the first edit
  // stores a tree.
  const [fresh] = useState(() => createFilterGroup())
  const root = stored ?? fresh
  const fields = useConditionFields(dimensions)
  const catalog = useFilterValueCatalog(true)
  const [newGroupId, setNewGroupId] = useState<string>()
  // Computed once for the whole tree and handed to the rows and group cards, so that adding stops
  // at both levels together.
  const canAdd = advancedFilterConditionSlots(root) < MAX_SLOTS
  // Null means that the rules can't be converted to the simple filter. The way back is then
  // disabled and a tooltip gives the reason.
  const isSimple = simpleFromAdvancedFilter(root) !== null

  // Starts from the root of this render. Two calls in one event handler would both start from the
  // same tree, and the second would overwrite the first, so a change must fit into a single call.
  const edit: Edit = (id, change) => setAdvancedFilter(editAdvancedFilter(root, id, change))
  // Creates the group here, so that its id is known before it is in the tree, and leaves it to
  // `place` to insert it with one edit. With a root of `all`, turning condition A into a group
  // puts an `any` group that holds A where A was. Adding B to that group then gives "A or B" as
  // one rule of the root.
  const addGroup = (children: FilterNode[], place: (group: FilterNode) => void) => {
    const group = createFilterGroup(opposite(root.match), children)
    setNewGroupId(group.id)
    place(group)
  }
  // Built once because the footer shows it in two ways: bare if it is enabled, and inside a
  // focusable wrapper with a tooltip if it is disabled.
  const backToSimple = (
    <Button variant="ghost" size="sm" disabled={!isSimple} onClick={exitAdvancedFilter}>
      {t(($) => $.filters.advanced_to_simple)}
    </Button>
  )

  // The children are keyed by node id and not by index, so that a row keeps its local state when
  // another row before it is deleted. The button that clears the rules stores a new root with the
  // old match mode, so the choice of "all" or "any" is kept.
  return (
    <div data-slot="advanced-filter" className="flex min-h-0 flex-col">
      <header className="flex flex-wrap items-center gap-x-2 gap-y-1 px-4 pt-3 pb-2">
        <ListTree size={16} aria-hidden className="text-muted-foreground" />
        <h2 className="mr-auto text-title-sm">{t(($) => $.filters.advanced_title)}</h2>
        <span className="flex items-center gap-1.5 text-label font-normal text-muted-foreground">
          {t(($) => $.filters.advanced_match_leading)}
          <MatchSelect value={root.match} onChange={(match) => edit(root.id, withMatch(match))} />
          {t(($) => $.filters.advanced_match_trailing)}
        </span>
      </header>
      <div className="flex max-h-[60vh] min-h-0 flex-col gap-2 overflow-y-auto px-4 py-1">
        {root.children.length === 0 && (
          <p className="py-3 text-label font-normal text-muted-foreground">{t(($) => $.filters.advanced_empty)}</p>
        )}
        {root.children.map((child, index) => (
          <div key={child.id} className="flex items-start gap-2">
            <Connector index={index} match={root.match} />
            {child.type === 'group' ? (
              <FilterGroupCard
                group={child}
                {...{ fields, catalog, canAdd, edit }}
                openAddMenu={child.id === newGroupId}
                onAddMenuClosed={() => setNewGroupId(undefined)}
                onAppend={(node) => edit(child.id, withChild(node))}
                onMatchChange={(match) => edit(child.id, withMatch(match))}
                onDelete={() => edit(child.id, () => [])}
              />
            ) : (
              <ConditionRow
                condition={child}
                {...{ fields, catalog, canAdd }}
                onEdit={(change) => edit(child.id, change)}
                onTurnIntoGroup={() => addGroup([child], (group) => edit(child.id, () => [group]))}
              />
            )}
          </div>
        ))}
      </div>
      <div className="flex gap-1 px-3 pt-1 pb-2">
        <FieldPickerMenu
          fields={fields}
          trigger={<AddButton disabled={!canAdd}>{t(($) => $.filters.advanced_add_condition)}</AddButton>}
          onPick={(field) => edit(root.id, withChild(createFilterCondition(field)))}
        />
        <AddButton disabled={!canAdd} onClick={() => addGroup([], (group) => edit(root.id, withChild(group)))}>
          {t(($) => $.filters.advanced_add_group)}
        </AddButton>
      </div>
      <footer className="flex justify-between border-t border-border px-3 py-2">
        {isSimple ? (
          backToSimple
        ) : (
          <DeferredTooltip
            side="top"
            openOnFocus
            content={t(($) => $.filters.advanced_to_simple_blocked)}
            trigger={
              // A disabled button receives no focus or hover events, so its wrapper shows the tooltip.
              // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex
              <span tabIndex={0} className="rounded-button-sm">
                {backToSimple}
              </span>
            }
          />
        )}
        <Button
          variant="ghost"
          size="sm"
          disabled={root.children.length === 0}
          onClick={() => setAdvancedFilter(createFilterGroup(root.match))}
        >
          {t(($) => $.filters.advanced_clear)}
        </Button>
      </footer>
    </div>
  )
}

/** "Where" before the first condition, and "and" or "or" before the others. */
function Connector({ index, match }: { index: number; match: Match }) {
  const { t } = useT('issues')
  return (
    <span className="w-12 flex-none pt-1 text-right text-label leading-5 font-normal text-muted-foreground">
      {index === 0 ? t(($) => $.filters.join_where) : joinWord(t, match)}
    </span>
  )
}

/**
 * Takes `t` as a parameter because it is a plain function and can't call hooks. The connectors and
 * the hint in an empty group use the same words through it.
 */
const joinWord = (t: ReturnType<typeof useT>['t'], match: Match) =>
  match === 'all' ? t(($) => $.filters.join_all) : t(($) => $.filters.join_any)

export interface FilterGroupCardProps {
  group: FilterGroup
  fields: ConditionFields
  catalog: FilterValueCatalog
  canAdd: boolean
  /** Opens the menu for the first condition, because the group was just added. */
  openAddMenu: boolean
  /**
   * Lets the panel forget the id of the new group, so that the card is no longer marked as just
   * added.
   */
  onAddMenuClosed: () => void
  /**
   * Used for the conditions inside the group, each with its own id. The three callbacks below are
   * already bound to the id of the group.
   */
  edit: Edit
  onAppend: (node: FilterNode) => void
  onMatchChange: (match: Match) => void
  onDelete: () => void
}

/**
 * Rows in a group get no `onTurnIntoGroup`, so their menu lacks that action. This keeps the
 * nesting at one level, which the rendering relies on: a child that is not a condition is not
 * drawn here.
 */
export function FilterGroupCard({
  group,
  fields,
  catalog,
  canAdd,
  openAddMenu,
  onAddMenuClosed,
  edit,
  onAppend,
  onMatchChange,
  onDelete,
}: FilterGroupCardProps) {
  const { t } = useT('issues')
  const isEmpty = group.children.length === 0
  // The menu starts open only if there is still room. Without the check on `canAdd`, a group that
  // took the last slot would open a menu whose trigger is disabled.
  const addMenu = (
    <FieldPickerMenu
      fields={fields}
      heading={t(($) => $.filters.advanced_add_to_group)}
      defaultOpen={openAddMenu && canAdd}
      onOpenChange={(open) => !open && onAddMenuClosed()}
      trigger={<AddButton disabled={!canAdd}>{t(($) => $.filters.advanced_add_condition)}</AddButton>}
      onPick={(field) => onAppend(createFilterCondition(field))}
    />
  )
  return (
    <section
      data-slot="filter-group"
      className="flex min-w-0 flex-1 flex-col gap-2 rounded-lg border border-surface-border bg-muted/40 p-2"
    >
      <header className="flex items-center gap-1.5 pl-1 text-label font-normal text-muted-foreground">
        {t(($) => $.filters.advanced_group_match_leading)}
        <MatchSelect value={group.match} onChange={onMatchChange} />
        {t(($) => $.filters.advanced_group_match_trailing)}
        <span className="ml-auto">
          <RowActions>
            <DropdownMenuItem variant="destructive" onClick={onDelete}>
              <Trash2 />
              {t(($) => $.filters.advanced_delete_group)}
            </DropdownMenuItem>
          </RowActions>
        </span>
      </header>
      {group.children.map(
        (child, index) =>
          child.type === 'condition' && (
            <div key={child.id} className="flex items-start gap-2">
              <Connector index={index} match={group.match} />
              <ConditionRow
                condition={child}
                {...{ fields, catalog, canAdd }}
                onEdit={(change) => edit(child.id, change)}
              />
            </div>
          ),
      )}
      <div
        className={isEmpty ? 'flex items-center gap-2 rounded-md border border-dashed border-border p-1 pr-3' : 'flex'}
      >
        {addMenu}
        {isEmpty && (
          <span className="text-caption text-muted-foreground">
            {t(($) => $.filters.advanced_group_hint, { word: joinWord(t, group.match) })}
          </span>
        )}
      </div>
    </section>
  )
}

interface FieldPickerMenuProps {
  fields: ConditionFields
  trigger: ReactElement
  heading?: string
  /**
   * Read only when the menu is mounted; after that the menu handles its own open state. A change
   * of this prop doesn't open or close it.
   */
  defaultOpen?: boolean
  onOpenChange?: (open: boolean) => void
  onPick: (field: ConditionField) => void
}

/** Chooses the field of a new condition. */
export function FieldPickerMenu({
  fields: { builtIn, properties },
  trigger,
  heading,
  defaultOpen,
  onOpenChange,
  onPick,
}: FieldPickerMenuProps) {
  // Shared by both lists, so that built-in fields and custom properties look the same. The
  // separator between them is drawn only if there are properties.
  const items = (entries: ConditionFields['builtIn']) =>
    entries.map(({ field, icon, label }) => (
      <DropdownMenuItem key={field} onClick={() => onPick(field)}>
        {icon}
        <span className="truncate">{label}</span>
      </DropdownMenuItem>
    ))
  return (
    <DropdownMenu defaultOpen={defaultOpen} onOpenChange={(open) => onOpenChange?.(open)}>
      <DropdownMenuTrigger render={trigger} />
      <DropdownMenuContent align="start" className="max-w-72">
        {heading && <DropdownMenuLabel>{heading}</DropdownMenuLabel>}
        {items(builtIn)}
        {properties.length > 0 && <DropdownMenuSeparator />}
        {items(properties)}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}

interface MatchSelectProps {
  value: Match
  onChange: (match: Match) => void
}

export function MatchSelect({ value, onChange }: MatchSelectProps) {
  const { t } = useT('issues')
  const items = [
    { value: 'all', label: t(($) => $.filters.match_all) },
    { value: 'any', label: t(($) => $.filters.match_any) },
  ]
  return (
    <Select
      value={value}
      items={items}
      onValueChange={(next) => {
        // The select reports a plain value, so this check narrows it to `Match` and ignores
        // anything else.
        if (next === 'all' || next === 'any') onChange(next)
      }}
    >
      <SelectTrigger size="sm" aria-label={t(($) => $.filters.match_label)} className="w-auto text-foreground">
        <SelectValue />
      </SelectTrigger>
      <SelectContent align="start" alignItemWithTrigger={false} />
    </Select>
  )
}

interface AddButtonProps extends ButtonProps {
  children: ReactNode
}

/**
 * The props come after the defaults, so a caller can override the variant and size. Passing them
 * on also lets this button act as the trigger of `FieldPickerMenu`, which hands it to `render`.
 */
export const AddButton = ({ children, ...props }: AddButtonProps) => (
  <Button variant="ghost" size="sm" {...props}>
    <Plus />
    {children}
  </Button>
)
