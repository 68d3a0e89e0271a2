import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { useIssueStatusOptions } from '@quorvel/core/issue-workflows/use-issue-status-options.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { MenuPrimitives } from '@quorvel/ui/components/dropdown-menu.tsx'
import { useState } from 'react'
import { LabelOptions } from '../../labels/label-options.tsx'
import { useIssueLabelSelection } from '../../labels/label-selection.ts'
import { useCreateInlineLabel } from '../../labels/use-create-inline-label.ts'
import { PickerPanel } from '../../pickers/picker-panel.tsx'
import type { IssueActions } from '../actions/use-issue-actions.ts'
import { FieldIcon } from '../fields/field-icon.tsx'
import { PriorityIcon } from '../glyphs/priority-icon.tsx'
import { WorkspaceStatusIcon } from '../glyphs/workspace-status-icon.tsx'
import { AssigneePickerPanel } from '../pickers/assignee-picker.tsx'
import { ItemLabel, SubmenuPanel } from './submenu-panel.tsx'
import { PriorityItems, StatusItems } from './value-items.tsx'

interface IssueFieldSubmenusProps {
  issue: Issue
  updateField: IssueActions['updateField']
  primitives: MenuPrimitives
  onClose: () => void
}

/** Submenus that change a field of the issue. Their options are only loaded when they open. */
export function IssueFieldSubmenus({ issue, updateField, primitives, onClose }: IssueFieldSubmenusProps) {
  const { t } = useT('issues')
  const { Sub, SubTrigger, SubContent } = primitives
  return (
    <>
      <Sub>
        <SubTrigger>
          <WorkspaceStatusIcon status={issue.status} category={issue.status_category} className="size-4" />
          {t(($) => $.detail.prop_status)}
        </SubTrigger>
        <SubContent className="w-auto min-w-44">
          <IssueStatusItems {...{ issue, updateField, primitives }} />
        </SubContent>
      </Sub>
      <Sub>
        <SubTrigger>
          <PriorityIcon priority={issue.priority} className="size-4" />
          {t(($) => $.detail.prop_priority)}
        </SubTrigger>
        <SubContent className="w-auto min-w-44">
          <PriorityItems
            Item={primitives.Item}
            current={issue.priority}
            onPick={(priority) => priority !== issue.priority && updateField({ priority })}
          />
        </SubContent>
      </Sub>
      <Sub>
        <SubTrigger>
          <FieldIcon field="assignee" />
          <ItemLabel label={t(($) => $.detail.prop_assignee)} value={<AssigneeName issue={issue} />} />
        </SubTrigger>
        <SubContent className="w-56 overflow-hidden">
          <SubmenuPanel>
            <AssigneePickerPanel
              assigneeType={issue.assignee_type}
              assigneeId={issue.assignee_id}
              onUpdate={updateField}
              onPicked={onClose}
            />
          </SubmenuPanel>
        </SubContent>
      </Sub>
      <Sub>
        <SubTrigger>
          <FieldIcon field="labels" />
          {t(($) => $.detail.prop_labels)}
        </SubTrigger>
        <SubContent className="w-60 overflow-hidden">
          <SubmenuPanel>
            <LabelPanel issueId={issue.id} />
          </SubmenuPanel>
        </SubContent>
      </Sub>
    </>
  )
}

type FieldItemsProps = Omit<IssueFieldSubmenusProps, 'onClose'>

function IssueStatusItems({ issue, updateField, primitives: { Item } }: FieldItemsProps) {
  const { options } = useIssueStatusOptions(useWorkspaceId(), issue.project_id ?? null, issue.status)
  const pick = (status: string) => {
    if (status !== issue.status) updateField({ status })
  }
  return <StatusItems Item={Item} options={options} current={issue.status} onPick={pick} />
}

export function AssigneeName({ issue: { assignee_type, assignee_id } }: { issue: Issue }) {
  const { t } = useT('issues')
  const { getActorName } = useActorName()
  return assignee_type && assignee_id ? getActorName(assignee_type, assignee_id) : t(($) => $.actions.unassigned)
}

function LabelPanel({ issueId }: { issueId: string }) {
  const { t } = useT('issues')
  const selection = useIssueLabelSelection(issueId)
  const creation = useCreateInlineLabel(selection.catalog)
  const [search, setSearch] = useState('')
  return (
    <PickerPanel
      searchable
      autoFocusSearch
      multiple
      search={search}
      searchPlaceholder={t(($) => $.pickers.label.search_placeholder)}
      onSearchChange={setSearch}
    >
      <LabelOptions {...{ selection, creation, search }} onSearchChange={setSearch} />
    </PickerPanel>
  )
}
