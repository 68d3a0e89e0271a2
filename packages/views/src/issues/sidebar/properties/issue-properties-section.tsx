/*
 * Renders the collapsible properties section and chooses its content by role: guests get locked
 * values, everyone else gets pickers that write through the update function. The header and the
 * collapsible share one open state, which the header changes.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useIsGuest } from '@quorvel/core/workspace/members.ts'
import { useState } from 'react'
import type { UpdateIssueFields } from '../../detail/use-update-issue-fields.ts'
import { IssueSidebarCollapsible } from '../issue-sidebar-frame.tsx'
import { IssueSidebarSectionHeader } from '../issue-sidebar-section-header.tsx'
import { GuestPropRows } from './guest-prop-rows.tsx'
import { IssuePropRows } from './issue-prop-rows.tsx'

/**
 * Also the props of IssuePropRows, which imports this type.
 */
export interface IssuePropertiesProps {
  issue: Issue
  update: UpdateIssueFields
}

/** Properties of an issue. Each value is a picker. */
export function IssuePropertiesSection({ issue, update }: IssuePropertiesProps) {
  const { t } = useT('issues')
  // Kept in the component only, so the section is open again after it is mounted anew.
  const [open, setOpen] = useState(true)
  const isGuest = useIsGuest(useWorkspaceId())
  return (
    <section>
      <IssueSidebarSectionHeader title={t(($) => $.detail.section_properties)} open={open} onOpenChange={setOpen} />
      <IssueSidebarCollapsible open={open}>
        {isGuest ? <GuestPropRows issue={issue} /> : <IssuePropRows issue={issue} update={update} />}
      </IssueSidebarCollapsible>
    </section>
  )
}
