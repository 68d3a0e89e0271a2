import type { Issue } from '@quorvel/core/types/issue.ts'
import type { ReactElement } from 'react'
import { noDrag } from '@quorvel/ui/drag/marks.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { DeferredPopup } from '../../popups/deferred-popup.tsx'
import { useIssueActions } from '../actions/use-issue-actions.ts'
import { StatusIcon } from '../glyphs/status-icon.tsx'
import { StatusPicker } from '../pickers/status-picker.tsx'

interface SidebarIssueStatusProps {
  issue: Issue
  color: string | null
  icon: string | null
  /** The name of the status. */
  label: string
  /** Sets the size of the icon. */
  className?: string
}

/** Status icon of an issue in the sidebar. A click opens a picker to change the status. */
export function SidebarIssueStatus({ issue, color, icon, label, className }: SidebarIssueStatusProps) {
  const button = (
    <button
      type="button"
      aria-label={label}
      className="relative z-1 -m-0.5 grid size-5 flex-none place-items-center rounded-xs hover:bg-accent data-popup-open:bg-accent"
      {...noDrag}
    >
      <StatusIcon
        status={issue.status}
        category={issue.status_category ?? null}
        color={color}
        icon={icon}
        className={cn('size-3.5', className)}
      />
    </button>
  )
  return (
    <DeferredPopup triggerRender={button} tooltip={label}>
      {(open, onOpenChange) => (
        <SidebarStatusPicker
          issue={issue}
          open={open}
          onOpenChange={onOpenChange}
          triggerRender={button}
          tooltip={label}
        />
      )}
    </DeferredPopup>
  )
}

interface SidebarStatusPickerProps {
  issue: Issue
  open: boolean
  onOpenChange: (open: boolean) => void
  triggerRender: ReactElement
  tooltip: string
}

function SidebarStatusPicker({ issue, ...picker }: SidebarStatusPickerProps) {
  const { updateField } = useIssueActions(issue)
  return (
    <StatusPicker
      {...picker}
      status={issue.status}
      projectId={issue.project_id ?? null}
      align="start"
      onUpdate={updateField}
    />
  )
}
