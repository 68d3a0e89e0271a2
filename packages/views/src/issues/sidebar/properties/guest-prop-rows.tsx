/*
 * Shows a guest the built-in properties with the same pickers that members use, but locked.
 * Status, assignee and priority have a row even without a value, while project and labels need
 * one.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { Lock } from 'lucide-react'
import type { ReactNode } from 'react'
import { PropRow } from '../../../layout/prop-row.tsx'
import { type EditableIssueField, issueFieldPickers } from '../../fields/issue-field-pickers.tsx'
import { IssueSidebarPropertyGrid } from '../issue-sidebar-frame.tsx'
import { useBuiltInPropLabels } from './use-prop-labels.ts'

/**
 * The pickers take an update callback, and this one drops the change.
 */
const ignore = () => {}

/** Read-only values for guests. */
export function GuestPropRows({ issue }: { issue: Issue }) {
  const { t } = useT('issues')
  const labels = useBuiltInPropLabels()
  // Looks up label and picker by the same field name, so the two can't drift apart.
  const row = (field: EditableIssueField) => (
    <LockedRow label={labels[field]}>{issueFieldPickers[field](issue, { onUpdate: ignore })}</LockedRow>
  )
  return (
    <>
      <IssueSidebarPropertyGrid sizerLabels={Object.values(labels)}>
        {row('status')}
        {row('assignee')}
        {row('priority')}
        {issue.project_id && row('project')}
        {issue.labels?.length ? row('labels') : null}
      </IssueSidebarPropertyGrid>
      <p className="px-5 py-1 text-caption text-muted-foreground">{t(($) => $.detail.guest_readonly_note)}</p>
    </>
  )
}

/**
 * The inert attribute takes the picker out of reach of pointer and keyboard, and the lock icon
 * makes that visible.
 */
const LockedRow = ({ label, children }: { label: string; children: ReactNode }) => (
  <PropRow label={label} interactive={false}>
    <div inert className="flex min-w-0 [&>*]:mx-0">
      {children}
    </div>
    <Lock size={12} aria-hidden className="flex-none text-faint-foreground" />
  </PropRow>
)
