import { childIssuesOptions } from '@quorvel/core/issues/queries/sub-issues.ts'
import { useIssue } from '@quorvel/core/issues/refs/use-issue.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { propertyListOptions } from '@quorvel/core/properties/property-list.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { ClearablePillButton, PillButton } from '@quorvel/ui/components/pill-button.tsx'
import { useQuery } from '@tanstack/react-query'
import { CornerLeftUp, ListTree } from 'lucide-react'
import { IssuePickerModal } from '../dialogs/pick-issue/issue-picker-modal.tsx'
import { StagePicker } from '../pickers/stage-picker.tsx'
import { maxSiblingStage } from '../pickers/stage-options.ts'
import { CopyParentFields } from './copy-parent-fields.tsx'
import type { ManualCreate } from './use-manual-create.ts'

/** The relation of another issue to the new one. */
export type Relation = 'parent' | 'sub-issue'

const noIssues: Issue[] = []

/** Returns the selected parent of a new issue, and the other sub-issues of that parent. */
export function useCreateParent(parentId: string | null) {
  const ws = useWorkspaceId()
  const parent = useIssue(ws, parentId ?? '')
  const { data: siblings = noIssues } = useQuery(childIssuesOptions(ws, parentId ?? ''))
  return { parent, siblings }
}

interface CreateRelationPillsProps {
  form: ManualCreate
  onRelate: (relation: Relation) => void
}

/** Shows the parent and the sub-issues of the new issue. */
export function CreateRelationPills({ form, onRelate }: CreateRelationPillsProps) {
  const { t } = useT('modals')
  const { t: ofIssues } = useT('issues')
  const { place, setPlace, subIssues, setSubIssues, fields, setFields } = form
  const { data: properties } = useQuery(propertyListOptions(useWorkspaceId()))
  const { parent, siblings } = useCreateParent(place.parentId)
  return (
    <>
      {place.parentId && (
        <ClearablePillButton
          // A sub-issue that is created from a comment always belongs to the comment's issue.
          disabled={form.data.anchor_comment_id !== undefined}
          onClick={() => onRelate('parent')}
          onClear={() => setPlace({ parentId: null, stage: null })}
          clearLabel={t(($) => $.create_issue.remove_parent)}
        >
          <CornerLeftUp size={14} />
          <IssueName identifier={parent?.identifier ?? form.parentIdentifier} title={parent?.title} />
        </ClearablePillButton>
      )}
      {place.parentId && (
        <StagePicker
          align="start"
          triggerRender={<PillButton />}
          tooltip={ofIssues(($) => $.detail.prop_stage)}
          stage={place.stage}
          maxStage={maxSiblingStage(siblings)}
          onUpdate={({ stage }) => setPlace((held) => ({ ...held, stage }))}
        />
      )}
      {subIssues.map((issue) => (
        <ClearablePillButton
          key={issue.id}
          onClick={() => onRelate('sub-issue')}
          onClear={() => setSubIssues((held) => held.filter(({ id }) => id !== issue.id))}
          clearLabel={t(($) => $.create_issue.remove_sub_issue, { identifier: issue.identifier })}
        >
          <ListTree size={14} />
          <IssueName identifier={issue.identifier} title={issue.title} />
        </ClearablePillButton>
      ))}
      {parent && properties && (
        <CopyParentFields
          parent={parent}
          properties={properties}
          onCopy={({ priority, label_ids, start_date, due_date, properties: copied }) =>
            setFields({
              ...(priority && { priority }),
              ...(label_ids && { labelIds: label_ids }),
              ...(start_date && { startDate: start_date }),
              ...(due_date && { dueDate: due_date }),
              ...(copied && { properties: { ...fields.properties, ...copied } }),
            })
          }
        />
      )}
    </>
  )
}

const IssueName = ({ identifier, title }: Partial<Pick<Issue, 'identifier' | 'title'>>) => (
  <>
    <span className="flex-none font-mono text-caption">{identifier}</span>
    <span className="max-w-48 truncate">{title}</span>
  </>
)

interface RelatedIssuePickerProps {
  form: ManualCreate
  relation: Relation | null
  onClose: () => void
}

/** Searches for the parent or a sub-issue of the new issue. */
export function RelatedIssuePicker({ form, relation, onClose }: RelatedIssuePickerProps) {
  const { t } = useT('modals')
  const { place, setPlace, subIssues, setSubIssues } = form
  const taken = [...subIssues.map(({ id }) => id), ...(place.parentId ? [place.parentId] : [])]
  const common = { onOpenChange: (isOpen: boolean) => !isOpen && onClose(), excludeIds: taken }
  return (
    <>
      <IssuePickerModal
        {...common}
        open={relation === 'parent'}
        title={t(($) => $.set_parent.title)}
        description={t(($) => $.set_parent.description)}
        onSelect={({ id }) => setPlace({ parentId: id, stage: null })}
      />
      <IssuePickerModal
        {...common}
        open={relation === 'sub-issue'}
        title={t(($) => $.add_child.title)}
        description={t(($) => $.add_child.description)}
        onSelect={(issue) => setSubIssues((held) => [...held, issue])}
      />
    </>
  )
}
