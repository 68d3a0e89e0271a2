/*
 * Builds the editable property grid of an issue. One call of usePropRows decides which optional
 * and custom rows exist, and its result also goes to the menu at the end, so that a property
 * picked there appears as a row here. Status and assignee are always shown, and the workflow row
 * decides for itself. Changes made in the field pickers go through the update function of the
 * caller.
 */
import type { Property } from '@quorvel/core/api/endpoints/catalog.ts'
import { isDuplicateIssue } from '@quorvel/core/issues/filters/relation-predicates.ts'
import { childIssuesOptions } from '@quorvel/core/issues/queries/sub-issues.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { usePropertiesOfIssue } from '@quorvel/core/properties/property-list.ts'
import { useQuery } from '@tanstack/react-query'
import type { ReactNode } from 'react'
import { PropRow } from '../../../layout/prop-row.tsx'
import { IssueProjectPicker } from '../../../projects/components/issue-project-picker.tsx'
import { type EditableIssueField, issueFieldPickers } from '../../fields/issue-field-pickers.tsx'
import { maxSiblingStage } from '../../pickers/stage-options.ts'
import { StagePicker } from '../../pickers/stage-picker.tsx'
import { StatusPicker } from '../../pickers/status-picker.tsx'
import { useMarkDuplicate } from '../../detail/use-mark-duplicate.ts'
import { IssueSidebarPropertyGrid } from '../issue-sidebar-frame.tsx'
import { AddPropertyRow } from './add-property-row.tsx'
import { CustomPropRow } from './custom-prop-row.tsx'
import type { IssuePropertiesProps } from './issue-properties-section.tsx'
import { IssueWorkflowPropRow } from './issue-workflow-prop-row.tsx'
import type { OptionalPropKey } from './optional-props.ts'
import { useBuiltInPropLabels } from './use-prop-labels.ts'
import { usePropRows } from './use-prop-rows.ts'

/** Spaces that are as wide as the icon before a property's name. */
const iconSpace = '\u2003\u2003'

/**
 * Returns the words of all property names. Names wrap between words, so the longest word determines the column's width.
 */
const wordsOf = (properties: readonly Property[]) =>
  properties.flatMap(({ name, icon }) => name.split(/\s+/).map((word) => (icon ? iconSpace : '') + word))

export function IssuePropRows({ issue, update }: IssuePropertiesProps) {
  const ws = useWorkspaceId()
  const labels = useBuiltInPropLabels()
  const markDuplicate = useMarkDuplicate(issue)
  // Serves the rows and also the column's width. A property named "Launch region" with an icon
  // gives wordsOf two entries, each with the icon's space in front, since either word may be the
  // widest.
  const properties = usePropertiesOfIssue(ws, issue)
  // Holds the state of which rows are shown. AddPropertyRow must get this same object, because a
  // second call would have its own state and its additions wouldn't show up here.
  const rows = usePropRows(issue, properties)
  // A hook can't be called conditionally, so the condition is in the argument. The stage row is
  // only shown for an issue with a parent, which is what makes the non-null assertion hold. Until
  // the siblings have loaded, the list is empty.
  const { data: siblings = [] } = useQuery(childIssuesOptions(ws, rows.isShown('stage') ? issue.parent_issue_id! : ''))

  const change = { onUpdate: update, align: 'start' as const }
  // Gives false for a row that isn't shown, which React renders as nothing, so the picker is never
  // mounted.
  const optional = (key: OptionalPropKey, picker: ReactNode) =>
    rows.isShown(key) && <PropRow label={labels[key]}>{picker}</PropRow>
  // Adds to the shared picker props whether this picker opens at once, which is true just for the
  // property added last.
  const changeOptional = (key: OptionalPropKey) => ({ ...change, defaultOpen: rows.opensAtOnce(key) })
  // For optional fields whose picker is in issueFieldPickers. Project and stage pass a picker of
  // their own to optional instead.
  const optionalField = (key: OptionalPropKey & EditableIssueField) =>
    optional(key, issueFieldPickers[key](issue, changeOptional(key)))
  return (
    <IssueSidebarPropertyGrid sizerLabels={[...Object.values(labels), ...wordsOf(properties)]}>
      <PropRow label={labels.status}>
        <StatusPicker
          {...change}
          status={issue.status}
          projectId={issue.project_id ?? null}
          onMarkDuplicate={markDuplicate}
          isDuplicate={isDuplicateIssue(issue)}
        />
      </PropRow>
      <PropRow label={labels.assignee}>{issueFieldPickers.assignee(issue, change)}</PropRow>
      {optional(
        'project',
        <IssueProjectPicker {...changeOptional('project')} issue={issue} projectId={issue.project_id ?? null} />,
      )}
      <IssueWorkflowPropRow projectId={issue.project_id} status={issue.status} label={labels.workflow} />
      {optionalField('priority')}
      {optional(
        'stage',
        <StagePicker {...changeOptional('stage')} stage={issue.stage ?? null} maxStage={maxSiblingStage(siblings)} />,
      )}
      {optionalField('start_date')}
      {optionalField('due_date')}
      {optionalField('labels')}
      {rows.customRows.map((property) => (
        <CustomPropRow
          key={property.id}
          issue={issue}
          property={property}
          defaultOpen={rows.opensAtOnce(property.id)}
        />
      ))}
      <AddPropertyRow rows={rows} />
    </IssueSidebarPropertyGrid>
  )
}
