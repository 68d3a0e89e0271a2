import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { Lock } from 'lucide-react'
import type { ReactNode } from 'react'
import { PropRow } from '../../../layout/prop-row.tsx'
import { LabelPicker } from '../../../labels/label-picker.tsx'
import { ProjectPicker } from '../../../projects/components/project-picker.tsx'
import { AssigneePicker } from '../../pickers/assignee-picker.tsx'
import { PriorityPicker } from '../../pickers/priority-picker.tsx'
import { StatusPicker } from '../../pickers/status-picker.tsx'
import { IssueSidebarPropertyGrid } from '../issue-sidebar-frame.tsx'
import { useBuiltInPropLabels } from './use-prop-labels.ts'

const ignore = () => {}

/** Read-only values for guests. */
export function GuestPropRows({ issue }: { issue: Issue }) {
  const { t } = useT('issues')
  const labels = useBuiltInPropLabels()
  return (
    <>
      <IssueSidebarPropertyGrid sizerLabels={Object.values(labels)}>
        <LockedRow label={labels.status}>
          <StatusPicker status={issue.status} onUpdate={ignore} />
        </LockedRow>
        <LockedRow label={labels.assignee}>
          <AssigneePicker assigneeType={issue.assignee_type} assigneeId={issue.assignee_id} onUpdate={ignore} />
        </LockedRow>
        <LockedRow label={labels.priority}>
          <PriorityPicker priority={issue.priority} onUpdate={ignore} />
        </LockedRow>
        {issue.project_id && (
          <LockedRow label={labels.project}>
            <ProjectPicker projectId={issue.project_id} onUpdate={ignore} />
          </LockedRow>
        )}
        {issue.labels?.length ? (
          <LockedRow label={labels.labels}>
            <LabelPicker issueId={issue.id} />
          </LockedRow>
        ) : null}
      </IssueSidebarPropertyGrid>
      <p className="px-5 py-1 text-caption text-muted-foreground">{t(($) => $.detail.guest_readonly_note)}</p>
    </>
  )
}

const LockedRow = ({ label, children }: { label: string; children: ReactNode }) => (
  <PropRow label={label} interactive={false}>
    <div inert className="flex min-w-0 pl-1.5">
      {children}
    </div>
    <Lock size={12} aria-hidden className="flex-none text-faint-foreground" />
  </PropRow>
)
