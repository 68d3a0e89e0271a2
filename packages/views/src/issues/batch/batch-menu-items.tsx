/*
 * Renders the batch actions for the selected issues as menu items, with the menu components passed
 * in, so the same items work in different kinds of menu. One props object is handed down from the
 * top component to the submenus, and each choice leaves through one of its callbacks; nothing is
 * saved here. Values that can be listed are picked directly in a submenu, while others are passed
 * to `onEditor` to be edited elsewhere. Current values are derived from the issues on each render,
 * with null for "none has one" kept apart from undefined for "they differ".
 */
import type { Property } from '@quorvel/core/api/endpoints/catalog.ts'
import type { IssueUpdate } from '@quorvel/core/api/endpoints/issues.ts'
import { useIssueStatusOptions } from '@quorvel/core/issue-workflows/use-issue-status-options.ts'
import { REMOVE_PARENT } from '@quorvel/core/issues/mutations/update-issue.ts'
import { addDaysDateOnly } from '@quorvel/core/lib/dates.ts'
import { typesCharacter } from '@quorvel/core/lib/text-field.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { projectListOptions } from '@quorvel/core/projects/project-list.ts'
import { propertyListOptions } from '@quorvel/core/properties/property-list.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { CountBadge } from '@quorvel/ui/components/filter-menu-item.tsx'
import { DropdownMenuLabel, type MenuPrimitives } from '@quorvel/ui/components/dropdown-menu.tsx'
import { typeAhead } from '@quorvel/ui/lib/type-ahead.ts'
import { useQuery } from '@tanstack/react-query'
import { CornerLeftUp, Link, SlidersHorizontal, Trash2, Unlink, X } from 'lucide-react'
import type { ReactNode } from 'react'
import { ColorDot } from '../../appearance/color-dot.tsx'
import { ProjectIcon } from '../../projects/components/project-icon.tsx'
import { PropertyIcon } from '../../properties/property-icon.tsx'
import { FieldIcon } from '../fields/field-icon.tsx'
import { PriorityIcon } from '../glyphs/priority-icon.tsx'
import { WorkspaceStatusIcon } from '../glyphs/workspace-status-icon.tsx'
import { SubmenuPanel } from '../menu/submenu-panel.tsx'
import { PriorityItems, StatusItems } from '../menu/value-items.tsx'
import type { Assignment } from '../pickers/assignee-options.tsx'
import { AssigneePickerPanel } from '../pickers/assignee-picker.tsx'
import { maxSiblingStage, stageOptions } from '../pickers/stage-options.ts'
import { BatchLabelPanel } from './batch-labels.tsx'
import { type CommonIssueFields, sharedValue } from './common-issue-fields.ts'
import type { LabelOperation } from './use-batch-label-rows.ts'
import { useCopyLinksOfIssues } from './use-copy-links-of-issues.ts'

/**
 * `set` maps property ids to their new value, and `unset` lists the ids of the properties to
 * clear. The items below name a single property per operation.
 */
export type PropertyOperation = { set: Record<string, unknown> } | { unset: string[] }

/** A value that is edited in a separate popup, because the menu can't contain its editor. */
export type BatchEditor = { kind: 'start_date' } | { kind: 'due_date' } | { kind: 'property'; property: Property }

/**
 * The submenus take this whole object or a part of it, so a new prop reaches those that get it by
 * spreading without further changes.
 */
export interface BatchMenuItemsProps {
  /** The menu components to render the items with. */
  primitives: MenuPrimitives
  /** "more" omits the actions that have their own button in the toolbar. */
  variant: 'context' | 'more'
  /** The selected issues. */
  issues: readonly Issue[]
  /**
   * A field is undefined if the issues differ in it. No entry is marked as current then.
   */
  common: CommonIssueFields
  /** The project of the selected issues, if all have the same one. */
  projectId: string | undefined
  /** The statuses that are valid for all selected issues. Undefined if all statuses are. */
  allowedStatuses: ReadonlySet<string> | undefined
  /** True while a change is being saved. */
  disabled: boolean
  /** False for guests. */
  editable: boolean
  /**
   * Decides whether the delete item is there at all; it also needs `editable`.
   */
  offersDelete: boolean
  /**
   * If false, the delete item stays visible but disabled, with a title that gives the reason.
   */
  canDelete: boolean
  onStatus: (status: string) => void
  onAssignee: (assignment: Assignment) => void
  onUpdate: (updates: IssueUpdate) => void
  /**
   * Resolves to whether the change was applied to all issues, as the label panel expects.
   */
  onLabels: (operation: LabelOperation) => Promise<boolean>
  onProperties: (operation: PropertyOperation) => void
  /**
   * Called when a value needs its own editor. The caller has to show it, because the menu only
   * reports which one is wanted.
   */
  onEditor: (editor: BatchEditor) => void
  onSetParent: () => void
  /**
   * If it is left out, the item for clearing the selection is left out too.
   */
  onClearSelection?: () => void
  onDelete: () => void
  /**
   * Passed to the assignee and label panels, which aren't made of menu items and so have to ask
   * for the menu to be closed.
   */
  onClose: () => void
}

/**
 * Limits the height of submenus whose number of entries depends on the data, such as projects or
 * stages. The date submenus have at most five items and do without it.
 */
const SCROLLS = 'max-h-80 w-auto min-w-44 max-w-72'

/** The menu items for all batch actions. Used in the toolbar's menu and in the context menu. */
export function BatchMenuItems(props: BatchMenuItemsProps) {
  // If `editable` is false, only copying the links and clearing the selection remain, below the
  // heading in the context variant.
  const { primitives, variant, issues, disabled, editable, offersDelete, canDelete, onUpdate, onClearSelection } = props
  const { t } = useT('issues')
  const { t: ofLayout } = useT('layout')
  const copyLinks = useCopyLinksOfIssues(issues)
  const { Item, Separator } = primitives
  const count = issues.length
  const isContext = variant === 'context'
  // Removing the parent is offered as soon as one issue has a parent, but the stage only if all
  // have one. With one sub-issue and one top-level issue selected, the first item shows and the
  // second doesn't. `every` is also true for an empty list, so the stage would show without any
  // issues.
  return (
    <>
      {isContext && (
        <>
          <DropdownMenuLabel>{t(($) => $.batch.selected, { count })}</DropdownMenuLabel>
          <Separator />
        </>
      )}
      {editable && isContext && <FieldSubmenus {...props} />}
      {editable && (
        <>
          <DateSub {...props} field="start_date" />
          <Item disabled={disabled} onClick={props.onSetParent}>
            <CornerLeftUp />
            {t(($) => $.actions.set_parent_issue)}
          </Item>
          {issues.some(({ parent_issue_id }) => parent_issue_id) && (
            <Item disabled={disabled} onClick={() => onUpdate(REMOVE_PARENT)}>
              <Unlink />
              {t(($) => $.actions.remove_parent_issue)}
            </Item>
          )}
          {issues.every(({ parent_issue_id }) => parent_issue_id) && <StageSub {...props} />}
          <PropertiesSub {...props} />
          <Separator />
        </>
      )}
      <Item onClick={() => void copyLinks()}>
        <Link />
        {t(($) => $.batch.copy_links)}
      </Item>
      {onClearSelection && (
        <Item onClick={onClearSelection}>
          <X />
          {ofLayout(($) => $.collection.clear_selection)}
        </Item>
      )}
      {editable && offersDelete && (
        <>
          <Separator />
          <Item
            variant="destructive"
            disabled={disabled || !canDelete}
            title={canDelete ? undefined : t(($) => $.batch.delete_restricted)}
            // A disabled item still has to show why it is disabled.
            className="data-disabled:pointer-events-auto"
            onClick={props.onDelete}
          >
            <Trash2 />
            {t(($) => $.batch.delete_count, { count })}
          </Item>
        </>
      )}
    </>
  )
}

/**
 * The fields that only the context variant lists. The start date isn't among them, because both
 * variants show it.
 */
function FieldSubmenus(props: BatchMenuItemsProps) {
  const { t } = useT('issues')
  const { issues, common, disabled, onUpdate, onAssignee, onLabels, onClose } = props
  const { Item, Separator, Sub, SubTrigger, SubContent } = props.primitives
  // `common.assignee` is null if nobody is assigned and undefined if the assignees differ. The
  // type and id passed to the picker are undefined in both cases, so `mixed` is what tells them
  // apart.
  return (
    <>
      <StatusSub {...props} />
      <Sub>
        <SubTrigger disabled={disabled}>
          <PriorityIcon priority={common.priority} className="size-4" />
          {t(($) => $.batch.priority)}
        </SubTrigger>
        <SubContent className="w-auto min-w-44">
          <PriorityItems Item={Item} current={common.priority} onPick={(priority) => onUpdate({ priority })} />
        </SubContent>
      </Sub>
      <Sub>
        <SubTrigger disabled={disabled}>
          <FieldIcon field="assignee" />
          {t(($) => $.batch.assignee)}
        </SubTrigger>
        <SubContent className="w-56 overflow-hidden">
          <SubmenuPanel>
            <AssigneePickerPanel
              assigneeType={common.assignee?.type}
              assigneeId={common.assignee?.id}
              mixed={common.assignee === undefined}
              onUpdate={onAssignee}
              onPicked={onClose}
            />
          </SubmenuPanel>
        </SubContent>
      </Sub>
      <Sub>
        <SubTrigger disabled={disabled}>
          <FieldIcon field="labels" />
          {t(($) => $.batch.labels)}
        </SubTrigger>
        <SubContent className="w-60 overflow-hidden">
          <SubmenuPanel>
            <BatchLabelPanel issues={issues} onApply={onLabels} onClose={onClose} />
          </SubmenuPanel>
        </SubContent>
      </Sub>
      <ProjectSub {...props} />
      <DateSub {...props} field="due_date" />
      <Separator />
    </>
  )
}

/**
 * Shows the icon of the shared status, or the general field icon if the statuses differ.
 */
export function StatusSub({ common, disabled, primitives, ...props }: BatchMenuItemsProps) {
  const { t } = useT('issues')
  const { Sub, SubTrigger, SubContent } = primitives
  return (
    <Sub>
      <SubTrigger disabled={disabled}>
        {common.status ? (
          <WorkspaceStatusIcon status={common.status} className="size-4" />
        ) : (
          <FieldIcon field="status" />
        )}
        {t(($) => $.batch.status)}
      </SubTrigger>
      <SubContent className={SCROLLS}>
        <AllowedStatusItems {...props} {...{ common, primitives }} />
      </SubContent>
    </Sub>
  )
}

/**
 * The options are loaded here and not in `StatusSub`, so the hook runs only once the submenu's
 * content is rendered.
 */
function AllowedStatusItems({
  common,
  projectId,
  allowedStatuses,
  onStatus,
  primitives: { Item },
}: Pick<BatchMenuItemsProps, 'common' | 'projectId' | 'allowedStatuses' | 'onStatus' | 'primitives'>) {
  const { options } = useIssueStatusOptions(useWorkspaceId(), projectId, common.status)
  // Without a set, `?? true` keeps all options. An empty set is different: it keeps none, because
  // `has` returns false for each key.
  const allowed = options.filter(({ key }) => allowedStatuses?.has(key) ?? true)
  return <StatusItems Item={Item} options={allowed} current={common.status} onPick={onStatus} />
}

export function ProjectSub({ issues, disabled, primitives, onUpdate }: BatchMenuItemsProps) {
  const { t } = useT('issues')
  const { Sub, SubTrigger, SubContent } = primitives
  return (
    <Sub>
      <SubTrigger disabled={disabled}>
        <FieldIcon field="project" />
        {t(($) => $.batch.project)}
      </SubTrigger>
      <SubContent className={SCROLLS}>
        <ProjectItems {...{ issues, primitives, onUpdate }} />
      </SubContent>
    </Sub>
  )
}

/**
 * Cancelled and archived projects are left out, except for the one that all issues share. Without
 * that exception, the current project could be missing from the list and nothing would be marked.
 */
function ProjectItems({
  issues,
  primitives: { Item },
  onUpdate,
}: Pick<BatchMenuItemsProps, 'issues' | 'primitives' | 'onUpdate'>) {
  const { t } = useT('projects')
  // `?? null` turns a missing project into null, so "no project" is marked only if none of the
  // issues has one. For the projects p1, p1 and none the result is undefined, and no item is
  // marked.
  const common = sharedValue(issues, ({ project_id }) => project_id ?? null)
  // Until the projects are loaded the list is empty, and "no project" is the only item.
  const { data: projects = [] } = useQuery({ ...projectListOptions(useWorkspaceId()), select: (list) => list.projects })
  return (
    <>
      <Item current={common === null} onClick={() => onUpdate({ project_id: null })}>
        <FieldIcon field="project" />
        {t(($) => $.picker.no_project)}
      </Item>
      {projects
        .filter(({ id, status, archived_at }) => id === common || (status !== 'cancelled' && !archived_at))
        .map((project) => (
          <Item
            key={project.id}
            label={project.title}
            current={project.id === common}
            onClick={() => onUpdate({ project_id: project.id })}
          >
            <ProjectIcon project={project} />
            <span className="truncate">{project.title}</span>
          </Item>
        ))}
    </>
  )
}

/**
 * The order matters: `DateSub` takes the texts apart by position, as today, tomorrow, next week
 * and clear.
 */
const DATE_TEXTS = {
  start_date: ['start_today', 'start_tomorrow', 'start_next_week', 'start_clear'],
  due_date: ['due_today', 'due_tomorrow', 'due_next_week', 'due_clear'],
} as const

/**
 * Serves both date fields, with `field` used as the key of the update and for reading the issues.
 * The item for clearing shows if at least one issue has a date, and it sets null for the whole
 * selection.
 */
function DateSub({
  field,
  issues,
  disabled,
  primitives: { Item, Separator, Sub, SubTrigger, SubContent },
  onUpdate,
  onEditor,
}: BatchMenuItemsProps & { field: 'start_date' | 'due_date' }) {
  const { t } = useT('issues')
  const [today, tomorrow, nextWeek, clear] = DATE_TEXTS[field]
  // The date is computed on click and not on render, so a menu left open past midnight still gives
  // the right day. "Next week" passes 7 days, not the start of a week.
  const day = (text: string, days: number) => (
    <Item onClick={() => onUpdate({ [field]: addDaysDateOnly(days) })}>{t(($) => $.actions[text])}</Item>
  )
  return (
    <Sub>
      <SubTrigger disabled={disabled}>
        <FieldIcon field={field} />
        {field === 'start_date' ? t(($) => $.actions.start_date) : t(($) => $.batch.due_date)}
      </SubTrigger>
      <SubContent className="w-auto min-w-44">
        {day(today, 0)}
        {day(tomorrow, 1)}
        {day(nextWeek, 7)}
        <Item onClick={() => onEditor({ kind: field })}>{t(($) => $.batch.pick_date)}</Item>
        {issues.some((issue) => issue[field]) && (
          <>
            <Separator />
            <Item onClick={() => onUpdate({ [field]: null })}>{t(($) => $.actions[clear])}</Item>
          </>
        )}
      </SubContent>
    </Sub>
  )
}

/**
 * Rendered only if all selected issues have a parent.
 */
function StageSub({
  issues,
  disabled,
  primitives: { Item, Sub, SubTrigger, SubContent },
  onUpdate,
}: BatchMenuItemsProps) {
  const { t } = useT('issues')
  // A missing stage counts as null, so "none" is marked if no issue has a stage. If the stages
  // differ, the value is undefined and no item is marked.
  const stage = sharedValue(issues, (issue) => issue.stage ?? null)
  return (
    <Sub>
      <SubTrigger disabled={disabled}>
        <FieldIcon field="stage" />
        {t(($) => $.batch.stage)}
      </SubTrigger>
      <SubContent className={SCROLLS}>
        <Item current={stage === null} onClick={() => onUpdate({ stage: null })}>
          {t(($) => $.stage.none)}
        </Item>
        {stageOptions(stage, maxSiblingStage(issues)).map((n) => (
          <Item key={n} current={stage === n} onClick={() => onUpdate({ stage: n })}>
            {t(($) => $.stage.value, { n })}
          </Item>
        ))}
      </SubContent>
    </Sub>
  )
}

/**
 * Lists the workspace's custom properties that aren't archived.
 */
function PropertiesSub(props: BatchMenuItemsProps) {
  const { t } = useT('issues')
  const { Sub, SubTrigger, SubContent } = props.primitives
  const { data: properties = [] } = useQuery(propertyListOptions(useWorkspaceId()))
  const active = properties.filter(({ archived }) => !archived)
  // Also hides the submenu while the properties are loading, because the list is empty until then.
  // The hooks have to stay above this return, so that their order is the same on each render.
  if (active.length === 0) return null
  return (
    <Sub>
      <SubTrigger disabled={props.disabled}>
        <SlidersHorizontal />
        {t(($) => $.batch.custom_properties)}
      </SubTrigger>
      <SubContent className={SCROLLS}>
        {active.map((property) => (
          <PropertyEntry key={property.id} property={property} {...props} />
        ))}
      </SubContent>
    </Sub>
  )
}

/** The menu item for a custom property. It has a submenu with the values or, if they can't be listed, opens an editor. */
export function PropertyEntry({
  property,
  issues,
  primitives: { Item, Separator, Sub, SubTrigger, SubContent },
  onProperties,
  onEditor,
}: BatchMenuItemsProps & { property: Property }) {
  const { t } = useT('issues')
  const { id, name, type, config } = property
  // Undefined if the issue has no properties at all or lacks this one.
  const valueOf = (issue: Issue) => issue.properties?.[id]
  // Null and undefined both count as not set, but false does count as set. For the values false,
  // null and undefined the result is 1.
  const setCount = issues.filter((issue) => (valueOf(issue) ?? null) !== null).length
  const label = (
    <>
      <PropertyIcon property={property} className="size-4" />
      <span className="truncate">{name}</span>
    </>
  )
  const edit = () => onEditor({ kind: 'property', property })
  // Undefined means that the values can't be listed, and the editor is used instead. A select
  // without options gives an empty array, which is not the same: it still gets a submenu, but
  // without the item for editing.
  const values: { value: unknown; label: string; icon?: ReactNode }[] | undefined =
    type === 'select'
      ? config.options.map((option) => ({
          value: option.id,
          label: option.name,
          icon: <ColorDot color={option.color} />,
        }))
      : type === 'checkbox'
        ? [
            { value: true, label: t(($) => $.pickers.custom_property.true_label) },
            { value: false, label: t(($) => $.pickers.custom_property.false_label) },
          ]
        : undefined
  // With nothing to list and nothing to clear, a submenu would hold just the item for editing, so
  // a click opens the editor directly.
  if (!values && setCount === 0) return <Item onClick={edit}>{label}</Item>
  return (
    <Sub>
      <SubTrigger>{label}</SubTrigger>
      <SubContent className={SCROLLS}>
        {values?.map((entry) => {
          // The comparison is strict, so an unset checkbox doesn't count as false. For the values
          // true, true, false and unset, the badges read "2/4" and "1/4".
          const count = issues.filter((issue) => valueOf(issue) === entry.value).length
          return (
            <Item key={String(entry.value)} onClick={() => onProperties({ set: { [id]: entry.value } })}>
              {entry.icon}
              <span className="truncate">{entry.label}</span>
              {count > 0 && <CountBadge count={`${count}/${issues.length}`} />}
            </Item>
          )
        }) ?? (
          <Item
            onClick={edit}
            onKeyDown={(event) => {
              // Typing on this item enters the new value, as it does for a property that no selected issue has.
              // The editor of a date has no text field.
              if (type === 'date' || !typesCharacter(event)) return
              // `click()` runs the item's click handler, and so `edit`, before it returns.
              // `typeAhead` therefore has to be called first, ahead of the request for the editor.
              typeAhead()
              event.currentTarget.click()
            }}
          >
            {t(($) => $.batch.property_edit)}
          </Item>
        )}
        {setCount > 0 && (
          <>
            <Separator />
            <Item onClick={() => onProperties({ unset: [id] })}>
              {t(($) => $.batch.property_clear, { count: setCount })}
            </Item>
          </>
        )}
      </SubContent>
    </Sub>
  )
}
