/*
 * Draws the parts of an issue in three columns: glyphs, mentions and markers, then the sidebar
 * with editable properties and relations, then the hover card details. Everything sits inside the
 * gallery workspace, and the parts take their data from its sample issues. Only the property
 * pickers change anything, and they work on a copy held in their own component. The relations and
 * the hover card therefore keep showing the sample as it was.
 */
import { PALETTE_PRESETS } from '@quorvel/core/appearance/palette.ts'
import { BUILT_IN_STATUS_ORDER } from '@quorvel/core/issues/status-category.ts'
import { PRIORITY_DISPLAY_ORDER } from '@quorvel/core/issues/filters/dimensions.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { IssueHoverCardDetails } from '@quorvel/views/issues/chips/issue-hover-card-details.tsx'
import { IssueHoverCard } from '@quorvel/views/issues/chips/issue-hover-card.tsx'
import { IssueMentionLink } from '@quorvel/views/issues/chips/issue-mention-link.tsx'
import { PriorityIcon } from '@quorvel/views/issues/glyphs/priority-icon.tsx'
import { ISSUE_STATUS_ICONS } from '@quorvel/views/issues/glyphs/status-drawings.tsx'
import { StatusIcon } from '@quorvel/views/issues/glyphs/status-icon.tsx'
import { StatusName } from '@quorvel/views/issues/glyphs/status-name.tsx'
import { AssigneePicker } from '@quorvel/views/issues/pickers/assignee-picker.tsx'
import { DueDatePicker } from '@quorvel/views/issues/pickers/issue-date-pickers.tsx'
import { PriorityPicker } from '@quorvel/views/issues/pickers/priority-picker.tsx'
import { StagePicker } from '@quorvel/views/issues/pickers/stage-picker.tsx'
import { StatusPicker } from '@quorvel/views/issues/pickers/status-picker.tsx'
import { CurrentIssueRenderContextProvider } from '@quorvel/views/issues/peek/current-issue.tsx'
import { PropRow } from '@quorvel/views/layout/prop-row.tsx'
import { IssueBlockedMarker } from '@quorvel/views/issues/relations/issue-blocked-marker.tsx'
import { IssueDuplicateBanner } from '@quorvel/views/issues/relations/issue-duplicate-banner.tsx'
import { IssueDuplicateOfMarker } from '@quorvel/views/issues/relations/issue-duplicate-of-marker.tsx'
import { IssueRelationsSection } from '@quorvel/views/issues/relations/issue-relations-section.tsx'
import { IssueSidebarPropertyGrid, IssueSidebarStack } from '@quorvel/views/issues/sidebar/issue-sidebar-frame.tsx'
import { LabelChip } from '@quorvel/views/labels/label-chip.tsx'
import { LabelPicker } from '@quorvel/views/labels/label-picker.tsx'
import { ProjectMentionCard } from '@quorvel/views/projects/components/project-mention-card.tsx'
import { ProjectPicker } from '@quorvel/views/projects/components/project-picker.tsx'
import { useState, type ReactNode } from 'react'
import { duplicateIssue, GalleryWorkspace, richIssue } from '../gallery-workspace.tsx'

/** The components that show parts of an issue, such as its properties and relations. */
export const IssueParts = () => (
  <GalleryWorkspace>
    <div className="flex flex-wrap items-start gap-10">
      <div className="flex w-96 flex-col gap-6">
        <Glyphs />
        <Mentions />
        <Marks />
      </div>
      <IssueSidebarStack className="w-74">
        <Properties />
        <IssueRelationsSection issue={richIssue} />
      </IssueSidebarStack>
      <div className="w-85 rounded-popover border border-border bg-popover p-3.5 text-label font-normal">
        <IssueHoverCardDetails issue={richIssue} />
      </div>
    </div>
  </GalleryWorkspace>
)

/**
 * Lists the built-in statuses and the priorities in the order the app's own constants give, so a
 * new entry there appears here by itself. The priority names are looked up with the priority as
 * the key, so each needs a translation.
 */
function Glyphs() {
  const { t } = useT('issues')
  // The own status icons take palette colors by position, shifted by one: icon 0 gets the second
  // preset, icon 1 the third. The first preset is left out. An index past the end would give an
  // undefined color, so the palette needs at least one entry more than there are icons.
  return (
    <div className="grid grid-cols-2 gap-x-6 gap-y-2 text-label font-normal">
      <div className="flex flex-col gap-2">
        {BUILT_IN_STATUS_ORDER.map((status) => (
          <span key={status} className="flex items-center gap-2">
            <StatusName status={status} />
          </span>
        ))}
      </div>
      <div className="flex flex-col gap-2">
        {PRIORITY_DISPLAY_ORDER.map((priority) => (
          <span key={priority} className="flex items-center gap-2">
            <PriorityIcon priority={priority} />
            {t(($) => $.priority[priority])}
          </span>
        ))}
        <span className="flex gap-1.5">
          {ISSUE_STATUS_ICONS.map((icon, at) => (
            <StatusIcon key={icon} status="own" icon={icon} color={Object.values(PALETTE_PRESETS)[at + 1]} />
          ))}
        </span>
      </div>
    </div>
  )
}

/**
 * Shows the same issue link twice, first inside a hover card and then with that issue set as the
 * current one, so the two can be compared. The link to 'issue-99' also carries a fallback label.
 * The project cards take only an id and must find the rest themselves.
 */
const Mentions = () => (
  <p className="text-body leading-6">
    <IssueHoverCard issueId={richIssue.id}>
      <IssueMentionLink issueId={richIssue.id} />
    </IssueHoverCard>
    {' · '}
    <CurrentIssueRenderContextProvider value={richIssue}>
      <IssueMentionLink issueId={richIssue.id} />
    </CurrentIssueRenderContextProvider>
    {' · '}
    <IssueMentionLink issueId="issue-99" fallbackLabel="LRK-99" />
    {' · '}
    <ProjectMentionCard projectId="project-3" />
    {' · '}
    <ProjectMentionCard projectId="project-99" />
  </p>
)

/**
 * Shows each palette color as a label, named after its preset, then a long label with a remove
 * button. The remove and unmark handlers are empty, so the label and the banner stay when clicked.
 * The duplicate marker appears twice to compare its form inside a link with the normal one.
 */
const Marks = () => (
  <>
    <div className="flex flex-wrap items-center gap-1.5">
      {Object.entries(PALETTE_PRESETS).map(([name, color]) => (
        <LabelChip key={name} label={{ name, color }} />
      ))}
      <LabelChip label={{ name: 'waits for an answer of the customer', color: '#1e293b' }} onRemove={() => {}} />
    </div>
    <div className="flex items-center gap-4">
      <IssueBlockedMarker issue={richIssue} />
      <IssueDuplicateOfMarker issue={duplicateIssue} />
      <IssueDuplicateOfMarker issue={duplicateIssue} insideLink />
    </div>
    <IssueDuplicateBanner issue={duplicateIssue} onUnmark={() => {}} />
  </>
)

function Properties() {
  const { t } = useT('issues')
  // Starts from the sample issue but is replaced, never mutated, on each edit. Other components
  // reading richIssue don't see the changes.
  const [issue, setIssue] = useState<Issue>(richIssue)
  // Kept apart from the issue because the label picker hands back the full list of ids, not a
  // patch.
  const [labelIds, setLabelIds] = useState(['label-1', 'label-2'])
  // Merges a patch into the latest issue, so fields it doesn't name survive: a patch with only
  // due_date leaves the assignee alone. The updater form matters when two patches arrive before
  // the next render, since the second then builds on the first. Here held is the previous issue.
  const onUpdate = (patch: object) => setIssue((held) => ({ ...held, ...patch }))
  // Keyed by translated label, and the order of the keys is the order of the rows. Two labels with
  // the same translation would collapse into one row, with the later picker replacing the earlier.
  // The project and due date pickers get null when the issue has no value, as undefined is turned
  // into null first.
  const rows: Record<string, ReactNode> = {
    [t(($) => $.detail.prop_assignee)]: (
      <AssigneePicker assigneeType={issue.assignee_type} assigneeId={issue.assignee_id} onUpdate={onUpdate} />
    ),
    [t(($) => $.detail.prop_labels)]: <LabelPicker selectedIds={labelIds} onSelectedIdsChange={setLabelIds} />,
    [t(($) => $.detail.prop_project)]: <ProjectPicker projectId={issue.project_id ?? null} onUpdate={onUpdate} />,
    [t(($) => $.detail.prop_due_date)]: <DueDatePicker dueDate={issue.due_date ?? null} onUpdate={onUpdate} />,
  }
  // The pickers share one onUpdate, so a project chosen in the grid also reaches the status picker
  // through projectId. The grid receives all row labels up front as sizerLabels, taken from the
  // same object as the rows, so both stay in step.
  return (
    <div>
      <div className="flex flex-wrap gap-x-4 px-5 pb-2">
        <StatusPicker status={issue.status} projectId={issue.project_id} onUpdate={onUpdate} align="start" />
        <PriorityPicker priority={issue.priority} onUpdate={onUpdate} align="start" />
        <StagePicker stage={issue.stage ?? null} onUpdate={onUpdate} align="start" />
      </div>
      <IssueSidebarPropertyGrid sizerLabels={Object.keys(rows)}>
        {Object.entries(rows).map(([label, value]) => (
          <PropRow key={label} label={label}>
            {value}
          </PropRow>
        ))}
      </IssueSidebarPropertyGrid>
    </div>
  )
}
